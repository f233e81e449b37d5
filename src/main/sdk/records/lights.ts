import { byte, converted, each, list, readOnly, record, within } from '../../drivers/encoding/fields.ts';
import { after, colour, isOff, kept } from './fields.ts';

/** How the lights shine. */
export const lightParam = record(each(['brightness', 'speed', 'mode'], byte));
const colours = after(1, list(colour, 4));
/** A light that has its only colour in the first place. */
export const oneColour = after(1, within(16, colour));

/** The last byte of the D-pad's record is no setting: it tells which key records a macro. */
const dPadOfBuild1 = within(
  6,
  record({ ...each(['type', 'mode', 'layout'], byte), ...each(['smartStartStop', 'fastTrigger'], isOff) }),
);

/** Four lights. The panel's is as bright as all of them. */
export const manyLights = kept(
  converted(
    record({
      light: lightParam,
      dpad: dPadOfBuild1,
      color: record({ abxy: colours, bayx: colours, home: oneColour, panel: oneColour }),
    }),
    (stored) => stored,
    ({ light, dpad, color }) => ({
      light,
      dpad,
      color: { ...color, panel: { ...color.panel, v: light.brightness } },
    }),
  ),
);

/** What else the record of the D-pad tells, where the lights are set. */
export const dPadOfLights = record({ ...each(['type', 'mode', 'layout'], byte), smartStartStop: isOff });

/** The same where what the D-pad does is in a section of its own. */
export const dPadBesideLights = converted(
  record({ ...each(['type', 'mode'], readOnly(byte)), layout: byte, smartStartStop: isOff }),
  (stored) => ({ ...stored, fastTrigger: false }),
  (dpad) => dpad,
);
