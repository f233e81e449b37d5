import { changeControls, type Controls, type Stick } from './controls.ts';
import { codeOf, keyOf, mappingPosition, type KeyLayout } from './keys.ts';

const up = { x: 0, y: -1 };
const down = { x: 0, y: 1 };
const left = { x: -1, y: 0 };
const right = { x: 1, y: 0 };
const upLeft = { x: -1, y: -1 };
const upRight = { x: 1, y: -1 };
const downLeft = { x: -1, y: 1 };
const downRight = { x: 1, y: 1 };

/** The positions to which keys can push a stick, by the codes that mappings have for them. */
type PositionsByCode = Readonly<Record<number, Stick>>;
const leftStickPositions: PositionsByCode = {
  21: up,
  22: down,
  23: left,
  24: right,
  44: upLeft,
  45: upRight,
  46: downLeft,
  47: downRight,
};
const rightStickPositions: PositionsByCode = {
  25: up,
  26: down,
  27: left,
  28: right,
  48: upLeft,
  49: upRight,
  29: downLeft,
  30: downRight,
};
/** The codes that stand for two keys of the D-pad. */
const diagonalKeys: Readonly<Record<number, readonly string[]>> = {
  40: ['Up', 'Left'],
  41: ['Up', 'Right'],
  42: ['Under', 'Left'],
  43: ['Under', 'Right'],
};

/** Returns where a stick is while keys with these targets are pressed. The last target that pushes the stick wins. */
function pushedStick(heldStick: Stick, targetCodes: readonly number[], positions: PositionsByCode): Stick {
  const pushes = targetCodes.flatMap((code) => positions[code] ?? []);
  return pushes.at(-1) ?? heldStick;
}

/** The first byte of a mapping has this bit if the key acts as its targets. */
const IS_MAPPED = 1;
/** Where a mapping has its targets: the codes of keys and of stick positions. */
const TARGETS_AT = 1;
const MAX_TARGETS = 3;

/**
 * Returns the controls as games see them, after the key mappings in a slot's image. The targets of a key can press other
 * keys, and push the sticks.
 */
export function mapControls(heldControls: Controls, image: Uint8Array, layout: KeyLayout): Controls {
  const isMapped = (key: string): boolean => (image[mappingPosition(key, layout)]! & IS_MAPPED) !== 0;
  const targetCodesOf = (key: string): number[] => {
    const targetsAt = mappingPosition(key, layout) + TARGETS_AT;
    return [...image.subarray(targetsAt, targetsAt + MAX_TARGETS)];
  };
  // Keys without a code can't be mapped, and games don't see them.
  const gameKeys = [...heldControls.pressed].filter((key) => codeOf(key, layout) !== undefined);
  const unmappedKeys = gameKeys.filter((key) => !isMapped(key));
  const targetCodes = gameKeys.filter(isMapped).flatMap(targetCodesOf);
  const targetKeys = targetCodes.flatMap((code) => diagonalKeys[code] ?? keyOf(code, layout) ?? []);
  const controls: Controls = {
    ...heldControls,
    pressed: new Set(unmappedKeys),
    ls: pushedStick(heldControls.ls, targetCodes, leftStickPositions),
    rs: pushedStick(heldControls.rs, targetCodes, rightStickPositions),
    LeftTrigger: isMapped('L2') ? 0 : heldControls.LeftTrigger,
    RightTrigger: isMapped('R2') ? 0 : heldControls.RightTrigger,
  };
  // This also pulls the triggers if L2 or R2 is a target.
  return changeControls(controls, { press: targetKeys });
}
