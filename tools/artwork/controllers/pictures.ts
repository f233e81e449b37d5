import { coverBox } from '../../../ui/widgets/pictures/bodies.ts';
import { picture, type Box } from '../kit/drawing.ts';
import type { Pictures } from '../pictures.ts';
import { dongle } from './dongle.ts';
import { editions, slate, type Edition } from './editions.ts';
import { front } from './front.ts';
import { partPictures } from './parts.ts';

/** The controller and nothing round it. */
const closeBox: Box = { x: 270, y: 176, width: 460, height: 330 };

const closeUp = (folder: string, edition: Edition): string =>
  picture(closeBox, (paints) => front(paints, folder, edition, true));

const ofEdition = ([folder, edition]: [string, Edition]): Pictures => {
  const pictures: Pictures = {
    Cover: () => picture(coverBox, (paints) => front(paints, folder, edition, false)),
    FullCover: () => closeUp(folder, edition),
    ...partPictures(folder),
  };
  return Object.fromEntries(
    Object.entries(pictures).map(([name, draw]) => [`devices/${folder}/${name}`, draw]),
  );
};

/** What the device information and the updates show, by the catalogue's names. */
const shownAs: Record<string, string> = {
  'V6-White': 'V6/White',
  Z9Pro: 'Z9Pro/Black',
  Z8MPro: 'Z8MPro/Black',
  'Z9Lite-White': 'Z9Lite/White',
  Z8M2: 'Z8M2/White',
  'P6S-White': 'P6S/White',
  'Z9XS-White': 'Z9XS/White',
  Z9CE: 'Z9CE/Default',
  H5ProCE: 'H5ProCE/Gold',
  W4_8K: 'W4_8K/Black',
};
const catalogueCovers: Pictures = {
  ...Object.fromEntries(
    Object.entries(shownAs).map(([name, folder]) => [name, () => closeUp(folder, editions[folder]!)]),
  ),
  H5se: () => closeUp('H5ProCE/H5Pro', slate),
  Dongle: dongle,
};

export const controllerPictures: Pictures = {
  ...Object.assign({}, ...Object.entries(editions).map(ofEdition)),
  ...Object.fromEntries(
    Object.entries(catalogueCovers).map(([name, draw]) => [`common/controller-cover/${name}`, draw]),
  ),
};
