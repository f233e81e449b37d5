interface Translated<Content> {
  en_US: Content;
  zh_hans: Content;
}

/** What is new in a firmware package, in the order of its changes. */
interface PackageNotes extends Translated<readonly string[]> {
  heading?: Translated<string>;
}

const usualHeading: Translated<string> = { en_US: 'Update Explanation', zh_hans: '更新说明' };

const v6: PackageNotes = {
  en_US: ['Steadier wireless connection', 'Sticks return to their centre more precisely'],
  zh_hans: ['无线连接更稳定', '摇杆回中更精准'],
};
const z8m2: PackageNotes = {
  en_US: ['Fixed buttons that were sometimes missed after waking up'],
  zh_hans: ['修复唤醒后偶发按键丢失的问题'],
};

const notes: Readonly<Record<string, PackageNotes>> = {
  V6ADC: v6,
  V6Dongle: v6,
  Z8MPro: {
    en_US: ['Lights keep their colours after a restart', 'Lower latency in wired mode'],
    zh_hans: ['重启后保持灯光颜色', '降低有线模式延迟'],
  },
  YQDongle: {
    heading: { en_US: 'Version 0250917A - 2025.09.17', zh_hans: '版本 0250917A - 2025.09.17' },
    en_US: ['Faster pairing with the controller'],
    zh_hans: ['与手柄配对更快'],
  },
  Z9Lite: {
    en_US: ['Better compatibility with games'],
    zh_hans: ['提升游戏兼容性'],
  },
  Z8M2Internal: z8m2,
  Z8M2International: z8m2,
  H5ProCE: {
    en_US: ['Polling rates up to 8000 Hz', 'Profiles can be copied as text', 'Smoother stick curves'],
    zh_hans: ['支持最高 8000 Hz 回报率', '支持以文本复制配置', '摇杆曲线更平滑'],
  },
  W4_8K: {
    en_US: ['Polling rates up to 8000 Hz', 'New light effects'],
    zh_hans: ['支持最高 8000 Hz 回报率', '新增灯光效果'],
  },
  Z9CE: {
    en_US: ['Adjustable sensitivity of the touch keys'],
    zh_hans: ['支持调节触摸按键灵敏度'],
  },
  P6S: {
    en_US: ['Pictures are sent to the screen faster', 'Fixed the clock after waking up'],
    zh_hans: ['屏幕图片传输更快', '修复唤醒后的时钟显示'],
  },
};

interface ReleaseNotes {
  heading: string;
  changes: readonly string[];
}

/** In English for languages without notes of their own; nothing for packages without any. */
export function releaseNotes(identifier = '', language = ''): ReleaseNotes | undefined {
  const entry = Object.hasOwn(notes, identifier) ? notes[identifier] : undefined;
  const locale = language === 'zh_hans' ? language : 'en_US';
  return entry && { heading: (entry.heading ?? usualHeading)[locale], changes: entry[locale] };
}
