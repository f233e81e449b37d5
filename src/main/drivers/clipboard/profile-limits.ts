import { KeyNames } from '#common/key-names.ts';
import { models, type ModelFacts, type ModelName } from '#common/models.ts';

type Range = readonly [least: number, most: number];

const percent: Range = [0, 100];
const motor: Range = [0, 4];
const milliseconds: Range = [0, 65_535];

/** By the names that a profile's numbers have in every section. The drivers know how far the others go. */
const ranges: Readonly<Record<string, Range>> = {
  leftMotor: motor,
  rightMotor: motor,
  ltMotor: motor,
  rtMotor: motor,
  stickResolution: [0, 4],
  motionControlPrecision: [0, 1],
  /** A step in this record, and in another one Hertz. */
  'extend.reportRate': [0, 5],
  triggerMode: [0, 1],
  'hairTrigger.mode': [0, 2],
  turbo: [0, 30],
  sensitivity: percent,
  cycleTime: milliseconds,
  hold: milliseconds,
  delay: milliseconds,
  beginRange: percent,
  endRange: percent,
  type: [0, 3],
  curvature: percent,
  x: percent,
  y: percent,
  outputType: [0, 4],
  axisRatio: percent,
  cross: percent,
  mouseDpi: percent,
  stickSensitivity: percent,
  activateBehavior: [0, 3],
  orientation: [0, 2],
};

const isDeadzone = (name: string): boolean => name.endsWith('Deadzone');

function rangeOf(model: ModelName, path: readonly string[]): Range | undefined {
  const name = path.at(-1)!;
  if (!isDeadzone(name)) return ranges[name] ?? ranges[path.slice(-2).join('.')];
  const { triggers, sticks } = models[model];
  return [0, 100 * (path[0] === 'KeyProfiles' ? triggers : sticks).deadzoneSteps];
}

/** The nearest value that the pages could have set. */
export function withinRange(model: ModelName, path: readonly string[], value: number): number {
  const { hertz }: ModelFacts = models[model];
  // Others mean nothing to the controller.
  if (hertz && path.join('.') === 'GlobalSetting.reportRate')
    return hertz.toSorted((a, b) => Math.abs(a - value) - Math.abs(b - value))[0]!;
  const [least, most] = rangeOf(model, path) ?? [-Infinity, Infinity];
  return Math.min(Math.max(Math.round(value), least), most);
}

const keyNames = new Set<string>(Object.values(KeyNames.Button));
export const isKeyName = (text: string): boolean => keyNames.has(text);

interface ListLimits {
  /** What each item has. */
  item: unknown;
  most: number;
}

const keys: ListLimits = { item: '', most: 3 };

/** Of the lists that can be empty; the others are as long as the defaults have them. */
export const listLimits = (model: ModelName, name: string): ListLimits | undefined =>
  ({
    mapKeys: keys,
    triggerKey: keys,
    steps: { item: { key: '', hold: 0, delay: 0 }, most: models[model].macroSteps },
  })[name];
