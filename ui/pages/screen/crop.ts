import { clamp } from '#ui/core/utils/numbers.ts';

interface Size {
  width: number;
  height: number;
}

export type Picture = ImageBitmap | HTMLImageElement;

/** What of a picture the screen shows: how far it is enlarged, from 0 to 100, and where its upper left corner lies. */
export interface Crop {
  zoom: number;
  x: number;
  y: number;
}

/** The screen as it is edited: twice as large as it is. */
export const view: Size = { width: 320, height: 160 };
const middle = { x: view.width / 2, y: view.height / 2 };

/** From just covering the screen to three times that. */
export const scaleOf = ({ width, height }: Size, zoom: number): number =>
  Math.max(view.width / width, view.height / height) * (1 + (2 * zoom) / 100);

/** No band beside the picture shows. */
export function movedTo(picture: Size, { zoom, x, y }: Crop): Crop {
  const scale = scaleOf(picture, zoom);
  return {
    zoom,
    x: clamp(x, Math.min(view.width - picture.width * scale, 0), 0),
    y: clamp(y, Math.min(view.height - picture.height * scale, 0), 0),
  };
}

/** What lies under the point stays there. */
export function zoomedTo(picture: Size, { zoom, x, y }: Crop, to: number, point = middle): Crop {
  const next = clamp(to, 0, 100);
  const ratio = scaleOf(picture, next) / scaleOf(picture, zoom);
  return movedTo(picture, {
    zoom: next,
    x: point.x - (point.x - x) * ratio,
    y: point.y - (point.y - y) * ratio,
  });
}

export function centred(picture: Size): Crop {
  const scale = scaleOf(picture, 0);
  return {
    zoom: 0,
    x: middle.x - (picture.width * scale) / 2,
    y: middle.y - (picture.height * scale) / 2,
  };
}

/** Paints what the screen shows over the whole canvas. */
export function paint(canvas: HTMLCanvasElement, picture: Picture, crop: Crop): void {
  const context = canvas.getContext('2d')!;
  const ratio = canvas.width / view.width;
  const scale = scaleOf(picture, crop.zoom) * ratio;
  context.imageSmoothingQuality = 'high';
  context.fillStyle = '#141414';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, crop.x * ratio, crop.y * ratio, picture.width * scale, picture.height * scale);
}
