import { byte, converted, each, list, paddedTo, readOnly, record } from '../../drivers/encoding/fields.ts';
import { afterPrefix, colour, invertedFlag, writeOnlyIfChanged } from './fields.ts';

/** The effect that all lights share. */
export const lightParam = record(each(['brightness', 'speed', 'mode'], byte));
/** A light for four keys, with a colour for each. */
const fourColours = afterPrefix(1, list(colour, 4));
/** A light with a single colour, in a record with room for four. */
export const oneColour = afterPrefix(1, paddedTo(16, colour));

/** The settings in the D-pad's record. Its last byte is no setting: it's the key whose macro is being recorded. */
const dPadOfBuild1 = paddedTo(
  6,
  record({
    ...each(['type', 'mode', 'layout'], byte),
    ...each(['smartStartStop', 'fastTrigger'], invertedFlag),
  }),
);

const manyLightRecords = record({
  light: lightParam,
  dpad: dPadOfBuild1,
  color: record({ abxy: fourColours, bayx: fourColours, home: oneColour, panel: oneColour }),
});
/**
 * The section `Light` of controllers with lights in the ABXY keys, the home button and the panel. The panel's
 * brightness is always that of all lights.
 */
export const manyLights = writeOnlyIfChanged(
  converted(manyLightRecords, {
    toValue: (stored) => stored,
    toStored({ light, dpad, color }) {
      const panel = { ...color.panel, v: light.brightness };
      return { light, dpad, color: { ...color, panel } };
    },
  }),
);

/** Settings of the D-pad's record that are part of the section `Light`. */
export const dPadOfLights = record({
  ...each(['type', 'mode', 'layout'], byte),
  smartStartStop: invertedFlag,
});

/** The same for controllers with a section `DPad`. That sets the first two bytes, so they are only read here. */
export const dPadBesideLights = converted(
  record({ ...each(['type', 'mode'], readOnly(byte)), layout: byte, smartStartStop: invertedFlag }),
  { toValue: (stored) => ({ ...stored, fastTrigger: false }), toStored: (dpad) => dpad },
);
