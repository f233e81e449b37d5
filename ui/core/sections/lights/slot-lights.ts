import type { Hsv } from '#common/colours.ts';
import type { ModelName } from '#common/models.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightZone } from './light-model.ts';

const hsv = (h: number, s: number, v: number): Hsv => ({ h, s, v });
const each = <Value>(names: string, value: Value): Record<string, Value> =>
  Object.fromEntries(names.split(' ').map((name) => [name, value]));

/** The settings that each effect has of its own. */
const effectSettings = (speed: number): PlainRecord => ({
  ...each('singleColorBrightness breathingBrightness phantomBrightness', 100),
  ...each('rainbowBrightness radarBrightness', 100),
  ...each('breathingSpeed phantomSpeed rainbowSpeed radarSpeed', speed),
});

const own = (effect: string) => ({
  brightness: `lights.light.${effect}Brightness`,
  speed: `lights.light.${effect}Speed`,
});
const { brightness: stillBrightness } = own('singleColor');
const { brightness: radarBrightness } = own('radar');

const off: LightMode = { mode: 0, text: 'Z9LightPreset0', isDark: true };
const still: LightMode = { mode: 1, text: 'Z9LightPreset1', brightness: stillBrightness };
const breathing: LightMode = { mode: 2, text: 'Z9LightPreset2', ...own('breathing') };
const colourful: LightMode = {
  ...{ mode: 4, text: 'Z9LightPreset3', ...own('phantom') },
  hue: 'lights.light.phantomHue',
};
const rainbow: LightMode = { mode: 3, text: 'Z9LightPreset4', ...own('rainbow') };

/** One shown beside the other, each with its number. */
const zone = (name: string, label?: string, mark?: LightZone['mark']): LightZone => ({
  at: `lights.color.${name}`,
  label,
  mark,
});

const modes = (columns: number, title?: 'Animations' | 'LightEffect'): LightControl => ({
  kind: 'modes',
  title,
  columns,
});
const speed: LightControl = { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 };
const hue: LightControl = { kind: 'slider', title: 'Saturation', needs: 'hue', min: 1 };
const inSteps = { kind: 'slider', title: 'Brightness', step: 25, displayMax: 4 } as const;
const brightness: LightControl = { ...inSteps, needs: 'brightness' };
const sleep: LightControl = { kind: 'sleep', at: 'device.StandbyTime' };
const autoStart: LightControl = { kind: 'autoStart', at: 'device.RaiseWakeUp' };
const modeAt = 'lights.light.mode';

const followsAnimation: LightMode = { mode: 1, text: 'DockLedMode_Animation' };
const dock: LightTab = {
  title: 'Dock',
  modeAt: 'device.DockLedMode',
  modes: [{ mode: 0, text: 'DockLedMode_Battery', brightness: 'device.DockLedBrightness' }, followsAnimation],
  otherwise: followsAnimation,
  controls: [{ kind: 'modes', title: 'DockLedMode', columns: 2 }, brightness, autoStart],
};

const withDock = { StandbyTime: 10, RaiseWakeUp: true, DockLedMode: 0, DockLedBrightness: 100 };

/** The lights of all slots are kept together. */
const slotLights = (
  factory: PlainRecord,
  device: PlainRecord,
  more: Pick<LightModel, 'tabs' | 'tile' | 'view'>,
): LightModel => ({
  members: {
    lights: { at: (slot) => `Light.Animation${slot === 'Shift' ? 5 : slot}`, otherwise: factory },
    device: { at: 'Light', otherwise: device },
  },
  profile: 'Light',
  reset: () => ({ lights: factory, device }),
  ...more,
});

const panel = { colour: 'lights.color.panel' };
const stripLamps = {
  rgbLowerLeft: 'lights.color.lowerLeft',
  rgbLowerRight: 'lights.color.lowerRight',
  rgbUpperLeft: 'lights.color.upperLeft',
  rgbUpperRight: 'lights.color.upperRight',
};

const panelLight: LightTab = {
  modeAt,
  modes: [
    off,
    { ...still, ...panel },
    { ...breathing, ...panel },
    { ...colourful, mode: 3, hue: 'lights.light.phantomHueOffset' },
    { ...rainbow, mode: 4, hue: 'lights.light.rainbowHueOffset' },
    { mode: 5, text: 'Z9LightPreset5', brightness: radarBrightness, ...panel },
  ],
  lamps: each('Panel1 Panel2 Panel3 Panel4 Panel5', panel.colour),
  steadyLamps: { Home: 'lights.color.home' },
  controls: [
    modes(3, 'Animations'),
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 360 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's' },
    { kind: 'slider', title: 'Brightness', needs: 'brightness' },
    speed,
  ],
};

const Z9CE = slotLights(
  {
    light: { mode: 3, ...effectSettings(100), phantomHueOffset: 100, rainbowHueOffset: 100 },
    color: { panel: hsv(233, 100, 50), home: hsv(0, 0, 100) },
  },
  { StandbyTime: 10 },
  {
    tabs: [
      {
        ...panelLight,
        controls: [
          ...[...panelLight.controls, hue],
          { kind: 'zones', title: 'ButtonLight', zones: [zone('home')] },
          sleep,
        ],
      },
    ],
    tile: panelLight,
  },
);

/** In the order of the quarters, upper ones first, which their names don't tell. */
const ring = ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight'].map((name) => zone(name));
const ringLight: LightTab = {
  title: 'Animations',
  modeAt,
  modes: [{ ...still, zones: ring }, colourful, rainbow, off],
  lamps: {
    rgbUpperLeft: ring[0]!.at,
    rgbUpperRight: ring[1]!.at,
    rgbLowerLeft: ring[2]!.at,
    rgbLowerRight: ring[3]!.at,
  },
  controls: [
    ...[modes(2), brightness, speed, hue],
    { kind: 'zones', title: 'HomeButtonColor', isRing: true },
    sleep,
  ],
};

const H5ProCE = slotLights(
  {
    light: { mode: 1, ...effectSettings(50), phantomHue: 0, rainbowHue: 0 },
    color: each('home lowerLeft lowerRight upperLeft upperRight', hsv(60, 100, 100)),
  },
  withDock,
  {
    view: '402 147 200 200',
    tabs: [ringLight, dock],
    tile: { ...ringLight, controls: [modes(3), brightness, speed, autoStart] },
  },
);

const fibre = {
  zones: [
    zone('upperLeft', '1', [
      [438, 240],
      [215, 240],
    ]),
    zone('lowerLeft', '2', [
      [390, 362],
      [215, 362],
    ]),
    zone('upperRight', '3', [
      [561, 240],
      [785, 240],
    ]),
    zone('lowerRight', '4', [
      [613, 362],
      [785, 362],
    ]),
  ],
};

/** A light that shines still, or goes through all colours. */
function singleLight(
  title: string,
  light: string,
  colour: string,
  colourTitle: 'HomeButtonColor' | 'ProfileNumColor',
  lamps?: LightTab['lamps'],
): LightTab {
  const plain: LightMode = { mode: 1, text: 'Z9LightPreset1', colour: `lights.color.${colour}` };
  return {
    ...{ title, lamps },
    modeAt: `lights.light.${light}RgbEffectIndex`,
    modes: [plain, { mode: 4, text: 'Z9LightPreset4', speed: `lights.light.${light}RgbPhantomSpeed` }],
    otherwise: plain,
    controls: [
      modes(2, 'LightEffect'),
      { kind: 'slider', title: 'Speed', needs: 'speed', displayMax: 255 },
      { kind: 'picker', title: colourTitle },
      sleep,
    ],
  };
}

const fibreLight: LightTab = {
  title: 'LightBar',
  modeAt,
  modes: [{ ...still, ...fibre }, { ...breathing, ...fibre }, rainbow, colourful, off],
  lamps: stripLamps,
  controls: [
    ...[modes(3, 'LightEffect'), speed, hue],
    { kind: 'zones', title: 'LightStripColor' },
    ...[brightness, sleep],
  ],
};

const W4_8K = slotLights(
  {
    light: {
      ...{ mode: 1, homeRgbEffectIndex: 1, profileNumRgbEffectIndex: 1 },
      ...{ homeRgbPhantomSpeed: 50, profileNumRgbPhantomSpeed: 50 },
      ...{ ...effectSettings(50), phantomHue: 100, rainbowHue: 0 },
    },
    color: each('home lowerLeft lowerRight upperLeft upperRight profileNum homeButton', hsv(0, 0, 100)),
  },
  withDock,
  {
    tabs: [
      singleLight('HOME', 'home', 'homeButton', 'HomeButtonColor', { rgbHome: 'lights.color.homeButton' }),
      singleLight('ChannelLight', 'profileNum', 'profileNum', 'ProfileNumColor'),
      fibreLight,
    ],
    tile: { ...fibreLight, controls: [modes(3), brightness, speed, autoStart] },
  },
);

const strip = {
  zones: [
    zone('upperLeft', '1', [
      [307, 290],
      [215, 230],
    ]),
    zone('upperRight', '2', [
      [693, 290],
      [785, 230],
    ]),
    zone('lowerLeft', '3', [
      [345, 400],
      [215, 440],
    ]),
    zone('lowerRight', '4', [
      [655, 400],
      [785, 440],
    ]),
  ],
};
/** All effects have the same. */
const common = { brightness: 'lights.light.globalBrightness', speed: 'lights.light.speed' };
const globalBrightness: LightControl = {
  ...{ ...inSteps, displayMax: 5 },
  ...{ title: 'GlobalBrightness', at: common.brightness },
};
const stripLight: LightTab = {
  title: 'Animations',
  modeAt,
  modes: [
    { ...still, brightness: common.brightness, ...strip },
    { ...breathing, ...common, ...strip },
    { ...colourful, ...common, hue: 'lights.light.hueOffset' },
    { ...rainbow, ...common },
    off,
  ],
  lamps: stripLamps,
  steadyLamps: { rgbHome: 'lights.color.home' },
  controls: [
    ...[modes(3), globalBrightness, speed, hue],
    { kind: 'zones', title: 'LightStripColor' },
    { kind: 'zones', title: 'HomeButtonColor', zones: [zone('home')] },
    sleep,
  ],
};

const V7 = slotLights(
  {
    light: { speed: 50, mode: 4, globalBrightness: 100, hueOffset: 0 },
    color: {
      home: hsv(0, 0, 100),
      ...each('lowerLeft lowerRight upperLeft upperRight', hsv(233, 100, 50)),
    },
  },
  withDock,
  {
    tabs: [
      stripLight,
      {
        ...dock,
        controls: [
          { ...inSteps, at: 'device.DockLedBrightness', displayMax: 5 },
          dock.controls[0]!,
          autoStart,
        ],
      },
    ],
    tile: { ...stripLight, controls: [modes(3), globalBrightness, speed, autoStart] },
  },
);

export const slotLightModels = { Z9CE, H5ProCE, W4_8K, V7 } satisfies Partial<Record<ModelName, LightModel>>;
