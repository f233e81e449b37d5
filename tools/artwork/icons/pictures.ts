import type { Pictures } from '../kit/pictures.ts';
import { brandPictures } from './brand.ts';
import { drawIcon, type Icon } from './icon.ts';
import { interfaceIcons } from './interface-icons.ts';
import { keyPictures } from './keys.ts';
import { menuIcons } from './menu-icons.ts';
import { settingIcons } from './setting-icons.ts';

const inFolder = (folder: string, icons: Record<string, Icon>): Pictures =>
  Object.fromEntries(
    Object.entries(icons).map(([name, icon]) => [`${folder}/${name}`, () => drawIcon(icon)]),
  );

export const iconPictures: Pictures = {
  ...inFolder('icons', interfaceIcons),
  ...inFolder('common/basic', settingIcons),
  ...inFolder('common/basic/menu', menuIcons),
  ...brandPictures,
  ...keyPictures,
};
