; Runs when the installer starts. Electron 43 can't start on an older Windows, so the version that is installed there stays.
!macro customInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "Velkora Connect needs Windows 10 or newer." /SD IDOK
    Quit
  ${EndIf}
!macroend
