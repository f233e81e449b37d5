import { renderPicture } from '../kit/painting.ts';
import type { Pictures } from '../kit/pictures.ts';
import { aurora } from './aurora.ts';
import { city } from './city.ts';
import { emblem } from './emblem.ts';
import { morning } from './morning.ts';
import { planet } from './planet.ts';
import { sunset } from './sunset.ts';

/** The wallpapers that the program offers for a controller's screen. They are twice as large as the screen. */
export const wallpaperPictures: Pictures = Object.fromEntries(
  [sunset, aurora, planet, morning, city, emblem].map((scene, index) => [
    `devices/P6S/WallpaperPresses/p${index + 1}.png`,
    () => renderPicture(320, 160, scene),
  ]),
);
