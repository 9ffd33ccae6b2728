#pragma once
// What goes wrong on the network. The texts stand in resources/texts/errors.tsv.

enum NetError : int {
    NetOk = 0,
    ErrorNetFailed = 212,  // anything that has no name of its own
    ErrorNetNoAnswer = 213,
    ErrorNetNoRoom = 214,
    ErrorNetDown = 215,
    ErrorNetRefused = 216,  // or cut off, or what came makes no sense
    ErrorNetNoHost = 217,
    ErrorNetNotReady = 218,
    ErrorNetUnsupported = 219,
    ErrorNetNotTrusted = 220,
};
