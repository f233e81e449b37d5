import { modelTable } from '../../../src/main/devices/catalogue/model-table.ts';
import { fullCoverBox, coverBox } from '../../../ui/widgets/pictures/bodies.ts';
import { picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { dongle } from './dongle.ts';
import { editions, slate, type Edition } from './editions.ts';
import { front } from './front.ts';
import { mouse } from './mouse.ts';
import { partPictures } from './parts.ts';

/** Draws a controller with its lights on, and without any space around it. */
const fullCover = (assetsFolder: string, edition: Edition): string =>
  picture(fullCoverBox, (defs) => front(defs, assetsFolder, edition, { isLit: true }));

const inFolder = (folder: string, pictures: Pictures): Pictures =>
  Object.fromEntries(Object.entries(pictures).map(([name, draw]) => [`${folder}/${name}`, draw]));

const picturesOfEdition = (assetsFolder: string, edition: Edition): Pictures =>
  inFolder(`devices/${assetsFolder}`, {
    // The lights are off here, since pages draw the current ones over this picture.
    Cover: () => picture(coverBox, (defs) => front(defs, assetsFolder, edition, { isLit: false })),
    // For the page's list of devices.
    FullCover: () => fullCover(assetsFolder, edition),
    ...partPictures(assetsFolder, edition),
  });

/** The pictures in dialogs about firmware: the first edition of each model, by the picture's name in the catalogue. */
const catalogueCovers: Pictures = {};
for (const { Cover, Modes: editionsOfModel } of modelTable) {
  const assetsFolder = editionsOfModel?.[0]?.AssetsFolder;
  if (!assetsFolder) continue;
  const name = Cover.replace('.png', '');
  catalogueCovers[name] = () => fullCover(assetsFolder, editions[assetsFolder]!);
}

const editionPictures = Object.entries(editions).map(([assetsFolder, edition]) =>
  picturesOfEdition(assetsFolder, edition),
);

export const controllerPictures: Pictures = {
  ...Object.assign({}, ...editionPictures),
  ...inFolder('common/controller-cover', {
    ...catalogueCovers,
    H5se: () => fullCover('H5ProCE/H5Pro', slate),
    Dongle: dongle,
  }),
  'common/mouse': mouse,
};
