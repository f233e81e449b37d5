import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { pathThrough, symmetric } from '../../../ui/widgets/pictures/outline.ts';
import {
  withOpacity,
  group,
  path,
  plainLineStyle,
  type Attributes,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { mouldedPart } from './moulded.ts';

/**
 * Returns the style for the shadow of a part on what lies behind it: a dark line along the part's outline. It fades out
 * from the height `top` to `bottom`, below which there is nothing behind the part.
 */
function shadowStyle(defs: SvgDefs, { top, bottom }: { top: number; bottom: number }): Attributes {
  const [strongest, transparent] = [withOpacity('#000000', 0.6), withOpacity('#000000', 0)];
  return plainLineStyle(defs.gradientBetween([0, top], [0, bottom], strongest, transparent), 2.8);
}

/** Draws the triggers, and the bumpers in front of them. The shell, which is drawn later, covers their lower ends. */
export function shoulders(defs: SvgDefs, body: Body, { triggerColour, bumperColour }: Edition): Markup {
  const { trigger, bumper, shell } = body;
  const drawnTrigger = mouldedPart(defs, { outline: trigger, edge: 14 }, triggerColour);
  const shadowOfBumper = path(pathThrough(bumper), shadowStyle(defs, { top: 208, bottom: 226 }));
  const drawnBumper = mouldedPart(defs, { outline: bumper, edge: 9 }, bumperColour);
  // All parts are in one group, since `onBothSides` takes only one element.
  const bothSides = defs.onBothSides(group({}, drawnTrigger, shadowOfBumper, drawnBumper));
  const shadowOfShell = path(pathThrough(symmetric(shell)), shadowStyle(defs, { top: 230, bottom: 300 }));
  return bothSides + shadowOfShell;
}
