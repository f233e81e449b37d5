import { clamp } from '#ui/core/utils/numbers.ts';

interface Size {
  width: number;
  height: number;
}

export type Picture = ImageBitmap | HTMLImageElement;

/** The part of a picture that the screen shows: the zoom, 0 to 100, and where the picture's upper left corner lies. */
export interface Crop {
  zoom: number;
  x: number;
  y: number;
}

/** The size of the screen in the editor, where it is drawn twice as large. Crops are measured by it. */
export const editorSize: Size = { width: 320, height: 160 };
const middle = { x: editorSize.width / 2, y: editorSize.height / 2 };

/** How much a picture is enlarged. At zoom 0 it just covers the screen, at 100 it is three times as large. */
export const scaleOf = ({ width, height }: Size, zoom: number): number =>
  Math.max(editorSize.width / width, editorSize.height / height) * (1 + (2 * zoom) / 100);

/** Moves the picture, if needed, so that it covers the whole screen. */
export function limitCrop(picture: Size, { zoom, x, y }: Crop): Crop {
  const scale = scaleOf(picture, zoom);
  return {
    zoom,
    x: clamp(x, Math.min(editorSize.width - picture.width * scale, 0), 0),
    y: clamp(y, Math.min(editorSize.height - picture.height * scale, 0), 0),
  };
}

/** Changes the zoom. The part of the picture under the given point stays there, as far as possible. */
export function zoomCrop(picture: Size, { zoom, x, y }: Crop, newZoom: number, point = middle): Crop {
  const limitedZoom = clamp(newZoom, 0, 100);
  const ratio = scaleOf(picture, limitedZoom) / scaleOf(picture, zoom);
  return limitCrop(picture, {
    zoom: limitedZoom,
    x: point.x - (point.x - x) * ratio,
    y: point.y - (point.y - y) * ratio,
  });
}

/** The crop that shows the middle of a picture, at zoom 0. */
export function centred(picture: Size): Crop {
  const scale = scaleOf(picture, 0);
  return {
    zoom: 0,
    x: middle.x - (picture.width * scale) / 2,
    y: middle.y - (picture.height * scale) / 2,
  };
}

/** Fills the canvas with the part of the picture that the screen shows. */
export function paint(canvas: HTMLCanvasElement, picture: Picture, crop: Crop): void {
  const context = canvas.getContext('2d')!;
  const ratio = canvas.width / editorSize.width;
  const scale = scaleOf(picture, crop.zoom) * ratio;
  context.imageSmoothingQuality = 'high';
  context.fillStyle = '#141414';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, crop.x * ratio, crop.y * ratio, picture.width * scale, picture.height * scale);
}
