#include "model/kin/big_number.h"

#include <gtest/gtest.h>

TEST(BigNum, CountsAncestorsBeyondAnyMachine) {
    EXPECT_EQ(BigNum_FromUInt(0).digits, "1");
    EXPECT_EQ(BigNum_Increment(BigNum_FromUInt(999)).digits, "1000");
    EXPECT_EQ(BigNum_Double(BigNum_FromUInt(99)).digits, "198");
    BigNum mother;  // of the mother of the mother ...: 2 to the power of 100, less 1
    for (int generation = 1; generation < 100; ++generation) mother = BigNum_Increment(BigNum_Double(mother));
    EXPECT_EQ(BigNum_ToText(mother), u"1267650600228229401496703205375");
}
