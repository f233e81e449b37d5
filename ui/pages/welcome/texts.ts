const english = {
  title: 'Connect your controller',
  connected: 'Connected',
  firmware: 'Firmware',
  cable: 'Cable',
  cableHint: 'Plug the controller into this computer.',
  receiver: 'Receiver',
  receiverHint: 'Plug it in, then switch the controller on.',
  language: 'Language',
  theme: 'Theme',
  light: 'Light',
  dark: 'Dark',
  version: 'Version',
  maximized: 'Maximized window',
  restored: 'Normal window',
};

const chinese: typeof english = {
  title: '连接你的手柄',
  connected: '已连接',
  firmware: '固件',
  cable: '数据线',
  cableHint: '将手柄插入这台电脑。',
  receiver: '接收器',
  receiverHint: '插入接收器，然后打开手柄。',
  language: '语言',
  theme: '主题',
  light: '浅色',
  dark: '深色',
  version: '版本',
  maximized: '最大化窗口',
  restored: '普通窗口',
};

export const textsOf = (languageCode: string): typeof english =>
  languageCode === 'zh_hans' ? chinese : english;
