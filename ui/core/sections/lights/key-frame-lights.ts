import { hexToRgb } from '#common/colours.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { isSame } from '../../utils/plain-records.ts';
import type { LightMark } from './light-model.ts';

type Channel = `RGB${0 | 1 | 2 | 3 | 4}`;
/** A colour for each light, as hexadecimal text. */
export type Frame = Record<Channel, string>;

export interface Animation extends Record<`Frame${number}`, Frame> {
  KeyFrameCount: number;
  Speed: number;
  Brightness: number;
}

export interface KeyFrameLights extends Record<`Animation${number}`, Animation> {
  /** The animation that the controller plays. */
  ConfigIndex: number;
  AudioReactiveMode: boolean;
  RaiseWakeUp: boolean;
  StandbyTime: number;
}

export const MOST_FRAMES = 8;

interface Preset {
  text: MessageKey;
  speed: number;
  frames: readonly Frame[];
}

/** The colours stand in the order of the channels: lower left, lower right, upper left, home, upper right. */
const frame = (colours: string): Frame => {
  const [RGB0, RGB1, RGB2, RGB3, RGB4] = colours.split(' ').map((digits) => `#${digits}`) as [
    ...[string, string, string, string, string],
  ];
  return { RGB0, RGB1, RGB2, RGB3, RGB4 };
};
const plain = (digits: string): Frame => frame(Array(5).fill(digits).join(' '));
const black = plain('000000');

export const presets: readonly Preset[] = [
  {
    text: 'LightPreset_Flow',
    speed: 17,
    frames: [
      '00ff00 ffff00 0000ff ff0000 ff0000',
      '0000ff 00ff80 ff0000 ff8000 ffff00',
      '800080 0000ff ff80ff ffff00 00ff00',
      'ff0000 ff0000 808000 14ff01 0000ff',
      'ff0000 808000 008000 000fff ff0080',
    ].map(frame),
  },
  {
    text: 'LightPreset_Rainbow',
    speed: 10,
    frames: ['ff0000', 'ffa500', 'ffff00', '00ff00', '00ffff', '0000ff', 'ff00ff', 'ff0000'].map(plain),
  },
  {
    text: 'LightPreset_Pulse',
    speed: 5,
    frames: ['8000ff 8000ff ff0000 ff00c8 ff0000', '0080ff 0080ff 000000 0080ff 000000'].map(frame),
  },
  {
    text: 'LightPreset_Standoff',
    speed: 10,
    frames: [frame('0040ff ff0500 00b3ff ffffff ff0500')],
  },
  {
    text: 'LightPreset_Alarm',
    speed: 18,
    frames: [plain('ff0000'), black, plain('ff0000'), black, black, black],
  },
  { text: 'LightPreset_Disable', speed: 10, frames: [black] },
];

/** All of an animation but its brightness. The frames that it does not play become black. */
export const animationOf = ({ speed, frames }: Preset): Omit<Animation, 'Brightness'> => ({
  Speed: speed,
  KeyFrameCount: frames.length,
  ...Object.fromEntries(
    Array.from({ length: MOST_FRAMES }, (_, index) => [`Frame${index}`, frames[index] ?? black]),
  ),
});

/** Whether the controller plays just this. */
export const isPlayed = ({ speed, frames }: Preset, animation: Animation): boolean =>
  animation.Speed === speed &&
  animation.KeyFrameCount === frames.length &&
  frames.every((frame, index) => isSame(frame, animation[`Frame${index}`]));

const names: Record<Channel, string> = {
  RGB0: 'rgbLowerLeft',
  RGB1: 'rgbLowerRight',
  RGB2: 'rgbUpperLeft',
  RGB3: 'rgbHome',
  RGB4: 'rgbUpperRight',
};

/** What the controller shows while it holds a frame, by the names that it gives its lights. */
export function heldColours(frame: Frame, brightness: number): Record<string, Rgb> {
  const dimmed = (part: number): number => (part * brightness) / 100;
  return Object.fromEntries(
    Object.entries(names).map(([channel, name]) => {
      const { R, G, B } = hexToRgb(frame[channel as Channel]);
      return [name, { R: dimmed(R), G: dimmed(G), B: dimmed(B) }];
    }),
  );
}

export const defaultAnimation = { ...animationOf(presets[0]!), Brightness: 100 };
export const defaultSettings = { AudioReactiveMode: false, RaiseWakeUp: true, StandbyTime: 10 };
export const defaultLights = {
  ConfigIndex: 0,
  ...defaultSettings,
  ...Object.fromEntries([0, 1, 2, 3, 4].map((index) => [`Animation${index}`, defaultAnimation])),
} as KeyFrameLights & PlainRecord;

export interface KeyFrameModel {
  animations: number;
  /** Plays while the controller charges. It is only chosen as long as its page is open. */
  charging?: number;
  lights: readonly { channel: Channel; mark: LightMark }[];
}

const home: KeyFrameModel['lights'][number] = {
  channel: 'RGB3',
  mark: [
    [500, 206],
    [500, 100],
  ],
};

export const V6: KeyFrameModel = {
  animations: 4,
  lights: [
    {
      channel: 'RGB0',
      mark: [
        [301, 300],
        [215, 300],
      ],
    },
    home,
    {
      channel: 'RGB1',
      mark: [
        [699, 300],
        [785, 300],
      ],
    },
    {
      channel: 'RGB4',
      mark: [
        [500, 382],
        [500, 480],
      ],
    },
  ],
};

export const Solvanta: KeyFrameModel = {
  animations: 5,
  charging: 4,
  lights: [
    {
      channel: 'RGB2',
      mark: [
        [301, 300],
        [215, 270],
      ],
    },
    home,
    {
      channel: 'RGB4',
      mark: [
        [699, 300],
        [785, 270],
      ],
    },
    {
      channel: 'RGB0',
      mark: [
        [359, 378],
        [215, 440],
      ],
    },
    {
      channel: 'RGB1',
      mark: [
        [641, 378],
        [785, 440],
      ],
    },
  ],
};
