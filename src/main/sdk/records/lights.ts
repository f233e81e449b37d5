import {
  byte,
  converted,
  list,
  paddedTo,
  readOnly,
  sameFieldFor,
  struct,
} from '../../drivers/encoding/fields.ts';
import { afterId, colour, invertedFlag, writeOnlyIfChanged } from './fields.ts';

/** The effect that all lights of a controller share. */
export const lightParam = struct(sameFieldFor(['brightness', 'speed', 'mode'], byte));
const fourColours = afterId(list(colour, 4));
/** The record has room for four colours, but the controller only uses the first. */
export const oneColour = afterId(paddedTo(16, colour));

/** The D-pad's settings. The last byte of the record is no setting: it tells the key whose macro is being recorded. */
const dPadOfBuild1 = paddedTo(
  6,
  struct({
    ...sameFieldFor(['type', 'mode', 'layout'], byte),
    ...sameFieldFor(['smartStartStop', 'fastTrigger'], invertedFlag),
  }),
);

const lightRecordsBuild1 = struct({
  light: lightParam,
  dpad: dPadOfBuild1,
  color: struct({ abxy: fourColours, bayx: fourColours, home: oneColour, panel: oneColour }),
});
const lightSettingsBuild1 = converted(lightRecordsBuild1, {
  toValue: (stored) => stored,
  toStored({ light, dpad, color }) {
    // The panel has no brightness of its own, and gets that of all lights.
    const panel = { ...color.panel, v: light.brightness };
    return { light, dpad, color: { ...color, panel } };
  },
});
/** All settings of the lights, for controllers with lights in the ABXY keys, the home button and the panel. */
export const lightsBuild1 = writeOnlyIfChanged(lightSettingsBuild1);

/** The D-pad's settings in the section `Light`, for controllers without a section `DPad`. */
export const dPadInLights = struct({
  ...sameFieldFor(['type', 'mode', 'layout'], byte),
  smartStartStop: invertedFlag,
});

/**
 * The D-pad's settings in the section `Light`, for controllers whose section `DPad` sets the first two bytes of the
 * record. They have no fast trigger.
 */
export const dPadLayoutInLights = converted(
  struct({ ...sameFieldFor(['type', 'mode'], readOnly(byte)), layout: byte, smartStartStop: invertedFlag }),
  { toValue: (stored) => ({ ...stored, fastTrigger: false }), toStored: (dpad) => dpad },
);
