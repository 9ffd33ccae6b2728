#pragma once
// The program's own controls for dialogs, by the class names that templates use.
//
//   VKWClassComboBox      a combo box that completes what is typed from its list
//   VKWClassLine          a line along its longer side, to part groups of controls
//   VKWClassNoFocusButton a push button that gives the focus back to its dialog after a click
//   VKWClassKeyButton     a push button that offers Tab, Enter, Esc, arrows and the like to its dialog first
//   VKWClassEditNum       spin_edit.h
//   VKWClassPicturePreview                 picture_preview.h
//   BMButton, VKWClassBmpCtrl, VKWDIBCtrl  bitmap_button.h

void ViewControls_Register();  // all of them, at start-up; harmless when repeated
