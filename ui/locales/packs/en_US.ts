export const en_US = {
  // title bar and the buttons beside it
  ExitAppTips: 'Exit Velkora Connect?',
  ConfirmExit: 'Exit',
  ThemeTips: 'Switch between light and dark mode',
  FirmwareUpdate: 'Firmware Upgrade',
  RestoreToDefault: 'Reset to default',
  biExitButtonText: 'Back',
  Settings: 'Settings',
  Cancel: 'Cancel',
  Confirm: 'Confirm',

  // bottom key hints
  MoveButtonText: 'Direction Control',
  SwitchToShiftProfile: 'Switch to Shift Layer',
  SwitchToShiftProfileTip:
    'Shift layer enables multi-layer operation. Provides more key bindings when controller buttons are insufficient.',
  EditProfile: 'Edit Profile',
  EditProfileTip: 'Edit profile settings. You can rename profiles and save/import profiles.',
  SyncFromMasterProfile: 'Copy from master profile',
  SyncFromMasterProfileTip: 'Click to copy the master layer configuration to simplify operation',

  // settings and update of the program
  AppUpdateCheck: 'Check for updates',
  AppUpdateChecking: 'Checking for updates',
  AppUpdateUpToDate: "You're up to date",
  AppUpdateCheckFailed: 'Check failed. Click to retry',
  AppUpdateDownloading: 'Updating  Total progress {0}%',
  AppUpdateTitle: 'App Update',
  AppUpdateInstallDescription: 'Velkora Connect must close before installing the update. Continue?',
  AppUpdateVersionInfo: 'Current version: V{0}\r\nLatest version: V{1}',
  AppUpdateCloseAndInstall: 'Download and update',
  AppUpdateFailedDescription: 'Update failed. Check your network connection and try again.',
  AppUpdateManualDownload: 'Download the installer in your browser',
  Language: 'Language',

  // reset to default
  Tips: 'Reminder',
  ConfirmToDefault: 'Reset Profile {0} to default?',
  ConfirmToDefaultWithoutIndex: 'Reset to default?',
  ResetToDefaultDescriptionText:
    'Buttons, Sticks, Triggers, Vibrations, Lights and other configurations will all return to default',
  PageResetToDefaultDescriptionText: "This will reset your current page's profile to default",
  ResetToDefaultSuccessful: 'Successfully reset Profile {0} to default',
  ResetToDefaultSuccessfulWithoutIndex: 'Successfully reset to default',
  ResetToDefaultFailed: 'Failed to reset to default. Please try again.',

  // synchronisation
  SyncedFromDevice: 'Successfully synced from device',
  SyncFromMasterProfileFailed: 'Failed to copy profile to Shift layer',
  SyncFromMasterProfileSuccess: 'Copied {0} to Shift layer',

  // report rate
  ReportRate: 'Report Rate',
  ReportRateTip:
    'The report rate is the number of times the controller sends its status data to the PC each second. The higher the value, the more responsive it feels. If you notice stutter or other issues in games, try lowering the report rate',
  ReportRateHighTip1:
    '1. High report rates require higher PC performance; some computers may fail to recognize the device. If it cannot be recognized, hold M + HOME for 5 seconds to switch to 1000Hz.',
  ReportRateHighTip2: '2. Do not unplug the controller cable or receiver during the switch.',
  ReportRateConfirmSwitch: 'Confirm Switch',
  ReportRateSwitching: 'Switching',
  ReportRateSwitchSuccess: 'Switched',
  ReportRateSwitchFailed: 'Switch Failed',

  // profile slots and Shift layer
  ProfileTitle: 'Profile {0}',
  ShiftProfile: 'Shift Layer',
  ShiftProfileTips: 'Press and hold the Shift Button {0} in the game to quickly switch to the Shift Layer',
  ComingSoon: 'Coming soon...',

  // ends of the sliders
  StickSliderMinText: 'Initial',
  StickSliderMaxText: 'Max',

  // profile dialog
  ClickToCopy: 'Copy to clipboard',
  CopyFailure: 'Copy to clipboard failed',
  ClickToPaste: 'Paste from clipboard',
  ImportProfileError: 'Import profile error',
  ImportProfileErrorFormat: 'Bad profile format',
  ImportProfileErrorProductType: 'Wrong device type',
  ImportProfileErrorVersion: 'Unsupported version',
  ImportProfileErrorContent: 'Invalid profile content',
  ExportProfile: 'Export Profile',
  ImportProfile: 'Import Profile',

  // device list
  ChooseYourController: 'Select controller',
  MenualTips: 'Unable to connect?',
  QuenraPro: 'Super Quenra',
  MustUpdateFirst: 'Please update to the latest firmware version first',
  MustUpdateDongleFirst: 'Please update the receiver firmware to the latest version first',
  ExternalUpdateTips:
    'Current firmware version is too low. Please update the firmware first. Click "Confirm" to automatically redirect to the update guide.',
  Connected: 'Connected',
  DocLink: 'https://www.velkora.example/support',

  // repair tips
  Repair_Title: 'Device not recognized?',
  Repair_Description: 'Please try the following instruction based on your device',
  Repair_Tips_Wired:
    'Disconnect the wired connection, press and hold the controller’s ?+? to reconnect the controller, then release the button and wait for automatic upgrade.',

  // firmware update
  FoundNewVersion: 'New version found',
  UpdatingText: 'Upgrading',
  UpdateFinishe: 'Update successful',
  UpdateFailed: 'Update failed',
  CurrentFirmware: 'Current firmware version: ',
  CurrentDongleFirmware: 'Current dongle firmware version: ',
  LastestFirmware: 'Latest firmware version: ',
  AlreadyNewestFwVerText: 'Your firmware is up to date',
  DongleAlreadyNewestFwVerText: 'Your dongle firmware is up to date',
  NeedToUpdateInWiredMode:
    'New controller firmware package detected. Please connect the controller via wired connection to update the firmware.',
  DetectControllerFirmware: 'Detected controller firmware, do you want to upgrade?',
  DetectDongleFirmware: 'Detected receiver firmware, do you want to upgrade?',
  btnUpdateContent: 'Upgrade',
  UpdateSuccess: 'Upgrade successful',
  UpdateFailDescription:
    'Upgrade Failed. Please try the following suggestions to re-upgrade:\r\n• Do not use a USB hub; connect the controller directly to the computer.\r\n• Temporarily disable any antivirus software.\r\n• Change the USB port or cable.',
  UpdatingExitTips: 'Please wait for the upgrade to complete',
  FinishOtherUpdateFirst:
    'Another controller of this model has not finished its update. Wait until it is done, or reconnect it to try again.',

  // device information
  ControllerVersion: 'Controller Firmware Version',
  DongleVersion: 'Dongle Firmware Version',
  TurboState: 'Turbo',
  TurboState_On: 'On',
  TurboState_Off: 'Off',
  DeviceInfoDiscordButton: 'Get Support & Tips & Freebies',
  Information: 'Information',
  DeviceInfoDiscordTips:
    'Need Help or Pro Tips? Join Velkora Discord Community for:\r\n24/7 Tech Support | Pro Settings | Controller Giveaways',

  // log upload
  UploadLogsTitle: 'Upload Log Files',
  UploadLogsDescription:
    'This will upload application log files for technical support analysis. Uploaded log files will be automatically deleted after 30 days.',
  UploadingLogs: 'Uploading log files',
  PleaseWait: 'Please wait, processing...',
  UploadSuccess: 'Upload successful',
  UploadId: 'Upload ID',
  UploadFailed: 'Upload failed',
  Close: 'Close',
  MinimizeWindow: 'Minimize',
  MaximizeWindow: 'Maximize',
  RestoreWindow: 'Restore',

  // messages about devices
  PleaseReconnectDevice: 'Device loading failed. Please try reconnecting the device.',
  OnlyOneOfThisModel:
    'Only one controller of this model can be set up at a time. Disconnect the other one or its receiver.',
  PleaseUpdateDongleFirst:
    'The current receiver version is too low. Please unplug the receiver, press and hold the pairing button while plugging the receiver into the device for about 5 seconds, and wait for the receiver to update.',
  PleaseUpdateDeviceFirst:
    'The controller firmware version is too low. Please disconnect the receiver and connect the controller directly to your computer for firmware update.',
  UpdateFailedAndClickLinkToViewGuide:
    'Update failed, please click the link at the bottom to view the update guide for your product.',
  NotAvaliableInWireless: 'This feature is not available in wireless mode.',
  Retry: 'Retry',

  // key mapping
  MappingsText: 'Buttons',
  Mapsto: 'Map to',
  TouchpadActivationMode: 'Activation Method',
  TouchpadActivationMode_SingleClick: 'Single Click to Activate',
  TouchpadActivationMode_DoubleClick: 'Double Click to Activate',
  AdvanceSetting: 'Advanced Settings',
  TouchpadSensitivity: 'Touchpad Sensitivity',
  Numpad: 'Numeric Keypad',
  Buttons: 'Controller',
  StickDirectionMapping: 'Stick Directions',
  LeftStickDirection: 'Left Stick',
  RightStickDirection: 'Right Stick',
  SelectAMouseCommand: 'Map mouse button for {0}',
  SelectAKeyboardCommand: 'Map keyboard button for {0}',
  SelectAButtonCommand: 'Map controller button for {0}',
  MapToMultipleButtons: 'Map multiple buttons (up to 3)',
  ToggleOnPress: 'Continuous trigger',
  TurboAutoClick: 'Turbo',
  TurboOff: 'Off',
  Mouse: 'Mouse',
  Keyboard: 'Keyboard',
  Macro: 'Macro',

  // mouse picker
  MouseLeftClick: 'Left Mouse Button',
  MouseMiddleClick: 'Middle Mouse Button',
  MouseRightClick: 'Right Mouse Button',
  MouseKey4Click: 'Mouse Button 4',
  MouseKey5Click: 'Mouse Button 5',
  MouseWheelUp: 'Scroll Up',
  MouseWheelDown: 'Scroll Down',

  // macro editor
  MacroStepLimitation: '*Configurable Actions: {0}/{1}',
  MacroStepAdd: 'Add',
  StartRecord: 'Start recording',
  StopRecord: 'Stop recording',
  StepInterval: 'Interval Time',
  KeyDown: 'Button Pressed',
  PressDuration: 'Duration',
  KeyUp: 'Button Released',
  RecordTips:
    'Please press the buttons you want to record on the controller, then click {0} or press {1} to finish recording.',
  MacroTriggerMode: 'Trigger Method',
  MacroTriggerMode_Press: 'Single Press',
  MacroTriggerMode_Hold: 'Long Press',
  MacroTriggerMode_Loop: 'Loop',
  MacroStepClear: 'Clear All',
  Copy: 'Copy',
  Paste: 'Paste',

  // Shift layer settings
  Shift_LayerSettings: ' Shift Layer Settings',
  Shift_ActivationKey: 'Shift Activation Key',
  Shift_ActivationMode: 'Activation Mode',
  Shift_ToggleToActivate: 'Press to toggle',
  Shift_HoldToActivate: 'Hold to activate',
  Shift_Description:
    '*Shift layer:\nThe Shift layer feature allows quick profile switching. When enabled, press or hold the Shift key to switch to the Shift layer and release to revert to the original profile for multiple combination effects.',
  ShiftKeyHoverTips:
    'When the button set to<@Shift/>is pressed and held, it can temporarily switch to the Shift layer configuration.',

  // tooltips of keys
  SelTips: 'Select / View',
  StaTips: 'Start / Menu',
  CameraTips: 'Capture / Screenshot',
  MuteTips: 'Mute',
  ShiftTips: 'Shift Layer',
  NCTips: 'No Operation',
  TouchABXYTips: 'Action button touch area',
  TouchRightStickTips: 'Right stick touch area',

  // sticks
  SticksText: 'Sticks',
  TriggersText: 'Triggers',
  MotorsText: 'Vibrations',
  LeftStick: 'Left Stick',
  RightStick: 'Right Stick',
  Deadzone: 'Deadzone',
  AntiDeadzone: 'Anti-Deadzone',
  CurveAdjustment: 'Curve Adjustment',
  DeadzoneTips:
    'Stick deadzone is used to adjust input response. Inner deadzone controls centering, false inputs, and control sensitivity, while outer deadzone controls the trigger range for reaching 100% output near the stick edge',
  AntiDeadzoneTips:
    "Anti-deadzone is used to adjust stick output compensation. Inner anti-deadzone can raise the stick's minimum output value and is suitable for games with built-in deadzones, while outer anti-deadzone limits the stick's maximum output value",
  RespondCurve: 'Response Curve',
  RespondCurveLinearTips: 'A standard linear curve, suitable for most games',
  RespondCurveConcaveConvexTips:
    'A concave/convex curve. Choose concave when the stick feels too sensitive, and choose convex when it does not feel sensitive enough',
  RespondCurveSCurveTips: 'An S / inverse-S curve that creates a fast-then-slow or slow-then-fast response',
  RespondCurveCustomTips: 'Custom curve behavior',
  StickTrace: 'Stick Trajectory',
  StickTrace_Radial: 'Circle',
  StickTrace_Raw: 'Raw',
  StickTraceRadialTips: 'An outer trajectory with a pure circular shape, suitable for some aiming scenarios',
  StickTraceRawTips:
    "An outer trajectory that uses the stick's raw data and presents a square-circle shape, suitable for scenarios that need easier diagonal input",
  StickAdvanceMapping: 'Advanced Settings',
  StickAdvanceMappingTips:
    'Open advanced settings to adjust output type, X/Y ratio, inversion, deadzone, and overlap settings',
  JoystickResolution: 'Joystick Resolution/bit',
  JoystickResolutionTips:
    'Joystick resolution (step size). The higher the bit value, the higher the resolution and the lower the step size. For FPS games, users who like DS4-like feel can use 8-bit; users who want finer control can choose a higher-bit joystick resolution',
  StickResolutionStepPrefix: 'Step size ',
  DeadzoneBelow5Warning:
    'The initial dead zone value of the joystick is below 5, which may cause incomplete centering. Please use with caution.',
  Output: 'Output',
  DPI: 'DPI',
  StickSensitivity: 'Stick Sensitivity',

  // output of sticks and motion
  AxisRatio: 'X/Y Sensitivity Scale',
  AxisRatio_Horizontal: 'Horizontal',
  AxisRatio_Vertical: 'Vertical',
  AxisRatioValueTips:
    'When the value = 50, horizontal/vertical = 1. When the value = 0, only the horizontal value is output. When the value = 100, only the vertical value is output',
  ReverseHorizontal: 'Invert X',
  ReverseVertical: 'Invert Y',
  ReverseHorizontal_Roll: 'Invert Roll',
  ReverseHorizontal_Yaw: 'Invert Yaw',
  Cross: 'Overlap Area',
  CrossOverlapValueTips:
    'The overlap range between adjacent directions. After outer-ring auto output is enabled, when the value is 0 only the four directions up, down, left, and right are output; when the value is 50, eight directions are output; when the value is 100, only the four diagonal directions are output',
  StickMapping_DPad: 'D-pad',
  StickMapping_WASD: 'WASD',
  OutlineAutoOutputTips: 'Outer ring auto output',
  StickCenterAdjustment: 'Center Point Adjustment',
  StickCenterAdjustmentTips:
    'Fine-tune the center point when the stick has a slight center offset. This setting applies across all Profiles, recalibrate the stick to restore the default.\r\nNote: The stick value preview shown here is the raw value and is not affected by deadzone or anti-deadzone settings.',
  Input: 'Input',

  // curve editor
  CurvePoint: 'Point ',

  // triggers
  LeftTrigger: 'Left Trigger',
  RightTrigger: 'Right Trigger',
  HairTriggerMode: 'Hair Trigger Mode',
  HairTriggerMode_Off: 'Off',
  HairTriggerMode_Rappid: 'Adaptive Mode',
  HairTriggerMode_Fix: 'Fixed Mode',
  HairTriggerModeRappidTips:
    'Same as the magnetic-axis RT function. It decides whether to trigger or release based on the press/release travel. It is generally useful for scenarios that need fast triggering',
  HairTriggerModeFixTips: 'Decides whether to trigger or release based on reaching a fixed position',
  TriggerMinMaxPhysicalPositionTips:
    "Physical positions corresponding to the trigger's minimum and maximum output values. Increasing the minimum value moves the trigger's initial activation point backward, and decreasing the maximum value lets the trigger reach maximum output sooner",
  TriggerAntiDeadzoneTips:
    "The trigger's minimum and maximum output values. Increasing the initial anti-deadzone raises the trigger's minimum output, and decreasing the maximum anti-deadzone lowers the trigger's maximum output",
  TriggerRangeSwitch: 'Trigger Travel Switch',
  TriggerAutoCalibration: 'Auto Calibration',
  TriggerAutoCalibrationTips:
    'After switching from long travel to short travel, press the trigger three times to calibrate. After switching from short travel to long travel, press it once to calibrate.',

  // vibration
  LeftVibrationMotorStrengthText: 'Left Grip Vibration Level',
  RightVibrationMotorStrengthText: 'Right Grip Vibration Level',
  GripMotorsText: 'Try Grip Vibration',
  MotorTipsText: 'Press LT or RT to try the left or right vibration effect',

  // switches of the mapping page
  SwapLsToDPadText: 'Swap Left Stick and D-pad',
  DPadDiagnalLockText: 'D-Pad Diagonal Lock',

  // lights
  Lights: 'Lights',
  Screen: 'Screen',
  SwitchAnimationsTips: 'M+ Left Stick left/right to switch animation settings',
  LightPreset: 'Presets',
  LightPreset_Flow: 'Flow',
  LightPreset_Rainbow: 'Rainbow',
  LightPreset_Pulse: 'Pulse',
  LightPreset_Standoff: 'Standoff',
  LightPreset_Alarm: 'Alarm',
  LightPreset_Disable: 'Off',
  DragTips: 'Drag to change order',
  LightBulbs: 'Lights',
  LightBulbsTips: 'Select light number to adjust light color',
  RaisetoWakeup: 'Pick up to wake',
  ChargeAnimation: 'Charging Light Effect',
  PlayPauseTips: 'Play/Pause',
  Animations: 'Animations',
  Keyframes: 'Keyframes',
  Speed: 'Speed',
  Brightness: 'Brightness',
  AudioReactiveMode: 'Audio Reactive Mode',

  // light modes
  Z9LightPreset0: 'Off',
  Z9LightPreset1: 'Static',
  Z9LightPreset2: 'Breathing',
  Z9LightPreset3: 'Colorful',
  Z9LightPreset4: 'Rainbow',
  Z9LightPreset5: 'Radar',
  LightEffect: 'Light Effect',
  GlobalBrightness: 'Global Brightness',
  Color: 'Color',
  Saturation: 'Saturation',

  // light zones
  LightBar: 'Light Strip',
  ProfileNumColor: 'Profile Number Indicator Color',
  ABXYColor: 'Light Color',
  PCLayout: 'Xbox Layout',
  ButtonLight: 'Button Light',
  ChannelLight: 'Channel Light',
  HomeButtonColor: 'Home Button Color',
  LightStripColor: 'Light Strip Color',
  SwitchLayout: 'Switch Layout',

  // auto sleep, auto power
  AutoSleepinactivetime: 'Sleep when inactive for',
  AutoSleepinactivetimeUnit: 'Min',
  AutoSleepinactivetimeUnit_Plural: 'Mins',
  AutoSleepinactivetimeTips: 'Enter sleep after the set idle time',
  AutoStartStop: 'Auto On/Off',
  AutoStartStop_Tips:
    'Auto power on when the controller is lifted; auto power off when the controller is docked; the base station must be plugged in.',

  // dock
  DockLedMode_Battery: 'Follow Battery',
  DockLedMode_Animation: 'Follow Animation',
  Dock: 'Dock',
  DockLedMode: 'Dock LED Mode',
  DockLightAnimation: 'Dock Light Animation',

  // screen and wallpaper
  ModifyWallpaper: 'Edit Wallpaper',
  RepickAImage: 'Pick Another Image',
  ConfirmUploadWallpaper: 'Upload Wallpaper',
  ConfirmResetWallpaper: 'Reset wallpaper to default?',
  WallpaperDragHint: 'Drag to move the image, scroll or use the slider to zoom',
  WallpaperLoadingImage: 'Loading image...',
  WallpaperUploading: 'Uploading...',
  WallpaperUploadSuccess: 'Wallpaper uploaded',
  WallpaperUploadFailed: 'Failed to upload wallpaper',
  WallpaperInvalidImage: 'Only PNG, BMP or JPG images are supported',
  WallpaperHistory: 'History',
  WallpaperDeleteHistory: 'Delete',
  ThemeColor: 'Theme Color',
  ScreenBrightness: 'Screen Brightness',

  // button test
  ControllerInspection: 'Button Test',
  TestModeExitTips: 'Hold ? to end the test',
  HoldMToTestOrginalKey: 'Hold ? to test original value',
  HoldMToTestMappingKey: 'Hold ? to test mapped value',
  CalibrateTips: 'Hold ? to calibrate',
  CalibrationAbnormalTips:
    'If the joystick or trigger values appear abnormal, please click the button to calibrate.',

  // calibration
  Calibration_Title: 'Calibration',
  Calibration_Triggers: 'Trigger Calibration',
  Calibration_Sticks: 'Stick Calibration  ',
  Calibration_Motion: 'Motion Calibration',
  Calibration_DoNotTouch:
    'Please make sure the sticks and triggers are not touched and resting at the initial position',
  Calibration_PlaceFlat: 'Place the controller flat on a surface. Do not move the controller.',
  Calibration_Next: 'Next',
  Calibration_Centering: 'Centering...please do not touch the sticks and triggers during the process',
  Calibration_InProgress:
    'Calibrating, please wait patiently. Do not touch the controller until the countdown ends.',
  Calibration_OpreationTipsForSticks: 'Please rotate both sticks around the edge three times.',
  Calibration_OpreationTipsForTriggers: 'Please gently press the triggers down to the bottom three times.',
  Calibration_OpreationTips:
    'Please rotate both sticks around the edge three times and gently press the triggers down to the bottom three times',
  Calibration_Successful: 'Success! You may now close the dialog box',
  Calibration_Finished: 'Finish',
  Calibration_FailedRetry: 'Calibration failed, please try again.',

  // motion
  Motion: 'Motion',
  MotionMode: 'Motion Mode',
  Aim: 'Aim',
  Tilt: 'Tilt',
  ActivateButton: 'Activate Button',
  AimTips: 'Auto re-center: Suitable for shooting games',
  TiltTips: 'No re-center: Suitable for racing games',
  Orientation: 'X-Axis Output Mode',
  MotionOrientationYawTips: 'Yaw: Rotate the controller around its vertical axis for horizontal output',
  MotionOrientationRollTips: 'Roll: Rotate the controller around its front axis for horizontal output',
  MotionOrientationYawRollTips: 'Yaw + Roll',
  Activatebehavior: 'Activate Method',
  ActivateOff: 'Off',
  ActivateByButton: 'Hold to turn on',
  ActivateByToggle: 'Press to switch',
  ActivateAllways: 'Always On',
  MotionActivateOffTips: 'Motion is disabled.',
  MotionActivateByButtonTips: 'Motion stays on while the trigger key is held.',
  MotionActivateByToggleTips: 'Press the trigger key to switch motion on and off.',
  MotionActivateAllwaysTips: 'Motion stays on in any case.',
  MotionKeySelectTitle: 'Select motion trigger keys (up to 3)',
  MotionOutputLeftStickTips: 'Simulate the left stick.',
  MotionOutputRightStickTips: 'Simulate the right stick.',
  MotionOutputDpadTips: 'Output the corresponding direction buttons.',
  MotionOutputMouseTips: 'Simulate the mouse.',
} as const;

/** The English texts name all others. */
export type MessageKey = keyof typeof en_US;
export type Pack = Readonly<Record<MessageKey, string>>;
