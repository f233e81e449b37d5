import { modelTable } from '../../../src/main/devices/catalogue/model-table.ts';
import { closeBox, coverBox } from '../../../ui/widgets/pictures/bodies.ts';
import { picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { dongle } from './dongle.ts';
import { editions, slate, type Edition } from './editions.ts';
import { front } from './front.ts';
import { mouse } from './mouse.ts';
import { partPictures } from './parts.ts';

/** Draws a controller that fills the picture, with its lights on. */
const closeUp = (folder: string, edition: Edition): string =>
  picture(closeBox, (paints) => front(paints, folder, edition, true));

/** All pictures of an edition, by their paths. */
const picturesOf = ([folder, edition]: [string, Edition]): Pictures => {
  const pictures: Pictures = {
    Cover: () => picture(coverBox, (paints) => front(paints, folder, edition, false)),
    FullCover: () => closeUp(folder, edition),
    ...partPictures(folder),
  };
  return Object.fromEntries(
    Object.entries(pictures).map(([name, draw]) => [`devices/${folder}/${name}`, draw]),
  );
};

/**
 * The pictures in dialogs about firmware, by their names in the catalogue. Each model is shown in its first edition.
 */
const catalogueCovers: Pictures = {
  ...Object.fromEntries(
    modelTable.flatMap(({ Cover, Modes }) => {
      const folder = Modes?.[0]?.AssetsFolder;
      return folder ? [[Cover.replace('.png', ''), () => closeUp(folder, editions[folder]!)]] : [];
    }),
  ),
  H5se: () => closeUp('H5ProCE/H5Pro', slate),
  Dongle: dongle,
};

export const controllerPictures: Pictures = {
  ...Object.assign({}, ...Object.entries(editions).map(picturesOf)),
  ...Object.fromEntries(
    Object.entries(catalogueCovers).map(([name, draw]) => [`common/controller-cover/${name}`, draw]),
  ),
  'common/mouse': mouse,
};
