import type { Family } from './family.ts';
import { dualInputLayout } from './shared/input.ts';
import { factoryLightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { newerDefaults, factoryProfileImage } from './shared/profile.ts';

const keys = {
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2', 'FL3', 'FR3'],
  functionKeyLength: 169,
  triggerMappingAt: 11,
};

const lightLayout: LightLayout = {
  effects: ['off', 'still', 'breathing', 'rainbow', 'colourful', 'radar'],
  // The effects of the home button and of the slot's number, and then their speeds.
  familyBytes: [1, 1, 50, 50],
  zones: 7,
  colouredZones: 4,
  // Moving the controller wakes it up (1), and it falls asleep after 10 minutes. Then come the mode and the brightness
  // of the dock's light, the report rate, and the controller's id.
  deviceSettings: [1, 10, 0, 100, 2, 0x57, 0x34, 0x08, 0x01],
};
/** The positions of the ring's light zones around it, from 0 to 1: lower left, lower right, upper left, upper right. */
const RING_POSITIONS = [0, 0.75, 0.25, 0.5];
/** A light zone with an effect of its own. `familyBytes` has that effect and its speed at these positions. */
interface SeparateZone {
  zone: number;
  effectAt: number;
  speedAt: number;
}
const SLOT_NUMBER: SeparateZone = { zone: 5, effectAt: 1, speedAt: 3 };
const HOME: SeparateZone = { zone: 6, effectAt: 0, speedAt: 2 };
/** The effect that goes through all colours. */
const CYCLING = 4;
const DARK = [0, 0, 0];
/** A row of five lamps shows which slot is open: for each slot, which of the lamps are on. */
const LAMPS_IN_ROW = [0, 1, 2, 3, 4];
const LIT_LAMPS_BY_SLOT = [[2], [1, 3], [0, 2, 4], [0, 1, 3, 4], [0, 1, 2, 3, 4]];

export const w4_8K: Family = {
  inputLayout: dualInputLayout({
    extraKeys: { FL2: [[63, 0x01]], FR2: [[63, 0x02]], FL3: [[63, 0x04]], FR3: [[63, 0x08]] },
    axes: [[54], [55], [56], [57]],
    triggersAt: [61, 62],
    calibrationAt: 31,
    battery: { chargingAt: 35, levelAt: 36 },
  }),
  keys,
  factoryProfileImage: (name) => factoryProfileImage(name, { keys, ...newerDefaults }),
  factoryLightImage: () => factoryLightImage(lightLayout),
  lights(image, state) {
    const slotIndex = state.slot - 1;
    const slotLights = new SlotLights(lightLayout, image, state);
    const { familyBytes } = slotLights;
    /** The home button and the row of lamps don't follow the slot's effect. Each keeps its colour, or cycles. */
    const separateColour = ({ zone, effectAt, speedAt }: SeparateZone): number[] => {
      const isCycling = familyBytes[effectAt] === CYCLING;
      return isCycling ? slotLights.cyclingColour(familyBytes[speedAt]!) : slotLights.storedColour(zone);
    };
    const home = separateColour(HOME);
    const litColour = separateColour(SLOT_NUMBER);
    const litLamps = LIT_LAMPS_BY_SLOT[slotIndex]!;
    const lampRow = LAMPS_IN_ROW.flatMap((lamp) => (litLamps.includes(lamp) ? litColour : DARK));
    const [lowerLeft = [], lowerRight = [], upperLeft = [], upperRight = []] = RING_POSITIONS.map(
      (position, zone) => slotLights.effectColour(zone, position),
    );
    // Reports have the lights in this order.
    return [slotIndex, home, upperLeft, upperRight, lampRow, lowerLeft, lowerRight].flat();
  },
};
