import { painted } from '../kit/painting.ts';
import type { Pictures } from '../kit/pictures.ts';
import { aurora } from './aurora.ts';
import { city } from './city.ts';
import { emblem } from './emblem.ts';
import { morning } from './morning.ts';
import { planet } from './planet.ts';
import { sunset } from './sunset.ts';

/** What the screen of a controller can show, twice as large as the screen. */
export const wallpaperPictures: Pictures = Object.fromEntries(
  [sunset, aurora, planet, morning, city, emblem].map((scene, index) => [
    `devices/P6S/WallpaperPresses/p${index + 1}.png`,
    () => painted(320, 160, scene),
  ]),
);
