import { backKeysOf, type BackKey } from '../../../ui/widgets/pictures/back-keys.ts';
import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { withOpacity, group, line, path, picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { editions, type Edition } from './editions.ts';
import { idleScreen, screenSize } from './idle-screen.ts';
import { moulded } from './moulded.ts';

/** Draws a key of the controller's back. Pages show these keys beside the controller. */
function backKey({ name, form }: BackKey, { bumpers }: Edition): string {
  const { width, height, outline, grooves = '' } = form;
  const mirror = name.startsWith('R') ? `matrix(-1 0 0 1 ${width} 0)` : undefined;
  return picture({ x: 0, y: 0, width, height }, (paints) =>
    group(
      { transform: mirror },
      moulded(paints, outline, bumpers, 11),
      path(grooves, { ...line(withOpacity('#ffffff', 0.35), 1.6), transform: 'translate(0 .9)' }),
      path(grooves, line(withOpacity('#000000', 0.55), 1.6)),
    ),
  );
}

/** The pictures of single parts in an edition's folder, by their names: keys on the back, and the screen. */
export function partPictures(folder: string): Pictures {
  const edition = editions[folder]!;
  const model = modelOf(folder);
  const pictures: Pictures = {};
  for (const key of backKeysOf(model)) pictures[key.name] = () => backKey(key, edition);
  if (model === 'P6S')
    pictures.Screen = () =>
      picture({ x: 0, y: 0, ...screenSize }, (paints) => idleScreen(paints, folder, edition));
  return pictures;
}
