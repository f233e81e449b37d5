import {
  byte,
  converted,
  each,
  list,
  readOnly,
  record,
  within,
  type Field,
} from '../../drivers/encoding/fields.ts';
import { after, colour, isOff, kept } from './fields.ts';

const lightParam = record(each(['brightness', 'speed', 'mode'], byte));
const colours = after(1, list(colour, 4));
/** A light that has its only colour in the first place. */
const oneColour = after(1, within(16, colour));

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

const single = <DPad>(light: typeof lightParam, dpad: Field<DPad>) =>
  record({ light, dpad, color: record({ home: oneColour }) });

/** The home button's light. How it shines can't be set. */
export const stillHomeLight = single(
  readOnly(lightParam),
  record({ ...each(['type', 'mode', 'layout'], byte), smartStartStop: isOff }),
);

/** The same where it can. What the D-pad does is in a section of its own. */
export const homeLight = single(
  lightParam,
  converted(
    record({ ...each(['type', 'mode'], readOnly(byte)), layout: byte, smartStartStop: isOff }),
    (stored) => ({ ...stored, fastTrigger: false }),
    (dpad) => dpad,
  ),
);
