import { renderPng } from '../kit/painting.ts';
import type { Pictures } from '../kit/pictures.ts';
import { aurora } from './aurora.ts';
import { city } from './city.ts';
import { emblem } from './emblem.ts';
import { morning } from './morning.ts';
import { planet } from './planet.ts';
import { sunset } from './sunset.ts';

/** The motifs of the wallpapers, in the order in which the program shows them. */
const scenes = [sunset, aurora, planet, morning, city, emblem];

/** The wallpapers for a controller's screen, which has half their width and height. */
export const wallpaperPictures: Pictures = Object.fromEntries(
  scenes.map((scene, index) => [
    `devices/P6S/WallpaperPresses/p${index + 1}.png`,
    () => renderPng(320, 160, scene),
  ]),
);
