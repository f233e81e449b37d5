import { hexToRgb } from '#common/colours.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { isSame } from '../../utils/plain-objects.ts';
import type { LightMark } from './light-model.ts';

/** The name of a light zone in profiles. `pictureNames` tells where each zone is. */
type ZoneName = `RGB${0 | 1 | 2 | 3 | 4}`;
/** The colours of all light zones, such as "#ff8000". */
export type Frame = Record<ZoneName, string>;

export interface Animation extends Record<`Frame${number}`, Frame> {
  /** How many of the stored frames are played, counted from the first frame. */
  KeyFrameCount: number;
  Speed: number;
  Brightness: number;
}

export interface KeyFrameLights extends Record<`Animation${number}`, Animation> {
  /** The number of the animation that plays, counted from 0. */
  ConfigIndex: number;
  AudioReactiveMode: boolean;
  RaiseWakeUp: boolean;
  StandbyTime: number;
}

/** How many frames the controller stores for each animation. */
export const MAX_FRAMES = 8;

interface Preset {
  text: MessageKey;
  speed: number;
  frames: readonly Frame[];
}

/**
 * Creates a frame from colours such as "ff8000", for the zones lower left, lower right, upper left, home button and
 * upper right.
 */
function frame(colours: string): Frame {
  const [RGB0 = '', RGB1 = '', RGB2 = '', RGB3 = '', RGB4 = ''] = colours
    .split(' ')
    .map((digits) => `#${digits}`);
  return { RGB0, RGB1, RGB2, RGB3, RGB4 };
}
const plainFrame = (digits: string): Frame => frame(Array(5).fill(digits).join(' '));
const blackFrame = plainFrame('000000');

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
    frames: ['ff0000', 'ffa500', 'ffff00', '00ff00', '00ffff', '0000ff', 'ff00ff', 'ff0000'].map(plainFrame),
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
    frames: [plainFrame('ff0000'), blackFrame, plainFrame('ff0000'), blackFrame, blackFrame, blackFrame],
  },
  { text: 'LightPreset_Disable', speed: 10, frames: [blackFrame] },
];

/** Returns the animation of a preset. It has no brightness, so that the player's own brightness stays. */
export function animationOfPreset({ speed, frames }: Preset): Omit<Animation, 'Brightness'> {
  const animation: Omit<Animation, 'Brightness'> = { Speed: speed, KeyFrameCount: frames.length };
  for (let index = 0; index < MAX_FRAMES; index++) animation[`Frame${index}`] = frames[index] ?? blackFrame;
  return animation;
}

/** True if an animation is the same as that of a preset. Brightness doesn't count, as presets don't change it. */
export const matchesPreset = ({ speed, frames }: Preset, animation: Animation): boolean =>
  animation.Speed === speed &&
  animation.KeyFrameCount === frames.length &&
  frames.every((frame, index) => isSame(frame, animation[`Frame${index}`]));

/** What pictures of the controller call each light zone. */
const pictureNames: Record<ZoneName, string> = {
  RGB0: 'rgbLowerLeft',
  RGB1: 'rgbLowerRight',
  RGB2: 'rgbUpperLeft',
  RGB3: 'rgbHome',
  RGB4: 'rgbUpperRight',
};

/** Returns the colour of each light zone, by its name in pictures of the controller. The brightness is in per cent. */
export function frameColours(frame: Frame, brightness: number): Record<string, Rgb> {
  const dim = (channel: number): number => (channel * brightness) / 100;
  const colours: Record<string, Rgb> = {};
  for (const [zone, pictureName] of Object.entries(pictureNames)) {
    const { R, G, B } = hexToRgb(frame[zone as ZoneName]);
    colours[pictureName] = { R: dim(R), G: dim(G), B: dim(B) };
  }
  return colours;
}

export const defaultAnimation = { ...animationOfPreset(presets[0]!), Brightness: 100 };
export const defaultSettings = { AudioReactiveMode: false, RaiseWakeUp: true, StandbyTime: 10 };
/** Shown until the controller has reported its own lights. */
export const defaultLights = {
  ConfigIndex: 0,
  ...defaultSettings,
  ...Object.fromEntries([0, 1, 2, 3, 4].map((index) => [`Animation${index}`, defaultAnimation])),
} as KeyFrameLights & PlainObject;

/** For models that store animations, which the player can edit frame by frame. */
export interface KeyFrameModel {
  /** How many animations the controller stores. */
  animations: number;
  /**
   * The number of the animation that plays while the controller charges. The player can only select it while the lights
   * page is open.
   */
  charging?: number;
  lights: readonly { zone: ZoneName; mark: LightMark }[];
}

const home: KeyFrameModel['lights'][number] = {
  zone: 'RGB3',
  mark: [
    [500, 206],
    [500, 100],
  ],
};

export const V6: KeyFrameModel = {
  animations: 4,
  lights: [
    {
      zone: 'RGB0',
      mark: [
        [301, 300],
        [215, 300],
      ],
    },
    home,
    {
      zone: 'RGB1',
      mark: [
        [699, 300],
        [785, 300],
      ],
    },
    {
      zone: 'RGB4',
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
      zone: 'RGB2',
      mark: [
        [301, 300],
        [215, 270],
      ],
    },
    home,
    {
      zone: 'RGB4',
      mark: [
        [699, 300],
        [785, 270],
      ],
    },
    {
      zone: 'RGB0',
      mark: [
        [359, 378],
        [215, 440],
      ],
    },
    {
      zone: 'RGB1',
      mark: [
        [641, 378],
        [785, 440],
      ],
    },
  ],
};
