import { backKeysOf, type BackKey } from '../../../ui/widgets/pictures/back-keys.ts';
import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { glassWindows } from '../../../ui/widgets/pictures/lights.ts';
import { withOpacity, group, lineStyle, path, picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import type { Edition } from './editions.ts';
import { idleScreen, screenSize } from './idle-screen.ts';
import { mouldedPart } from './moulded.ts';

/** Draws a key on the back of a controller. */
function backKey({ name, form }: BackKey, { bumperColour: colour }: Edition): string {
  const { width, height, outline, grooves = '' } = form;
  // The form is that of a key for the left hand, so keys for the right hand are mirrored.
  const isForRightHand = name.startsWith('R');
  const mirror = isForRightHand ? `matrix(-1 0 0 1 ${width} 0)` : undefined;
  return picture({ x: 0, y: 0, width, height }, (defs) => {
    const key = mouldedPart(defs, { outline, edge: 11 }, colour);
    const lowerEdgeStyle = { ...lineStyle(withOpacity('#ffffff', 0.35), 1.6), transform: 'translate(0 .9)' };
    const grooveStyle = lineStyle(withOpacity('#000000', 0.55), 1.6);
    return group({ transform: mirror }, key, path(grooves, lowerEdgeStyle), path(grooves, grooveStyle));
  });
}

/** The parts that pages also show on their own: the keys on the back, and the screen. */
export function partPictures(assetsFolder: string, edition: Edition): Pictures {
  const model = modelOf(assetsFolder);
  const pictures: Pictures = {};
  for (const key of backKeysOf(model)) pictures[key.name] = () => backKey(key, edition);
  const hasScreen = glassWindows[model]?.screen !== undefined;
  if (hasScreen)
    pictures.Screen = () =>
      picture({ x: 0, y: 0, ...screenSize }, (defs) => idleScreen(defs, assetsFolder, edition));
  return pictures;
}
