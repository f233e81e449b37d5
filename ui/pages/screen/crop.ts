import { clamp } from '#ui/core/utils/numbers.ts';

interface Size {
  width: number;
  height: number;
}

export type Picture = ImageBitmap | HTMLImageElement;

/** Which part of a picture the controller's screen shows. */
export interface Crop {
  /** At 0, the picture just covers the screen. At 100, it is three times as large. */
  zoom: number;
  /** The picture's upper left corner in px of the editor. The screen's own corner is at 0, so this is never above 0. */
  x: number;
  y: number;
}

/** The size of the controller's screen in the editor, in px: twice its real size. */
export const editorSize: Size = { width: 320, height: 160 };
const middle = { x: editorSize.width / 2, y: editorSize.height / 2 };

export function scaleOf({ width, height }: Size, zoom: number): number {
  const scaleToCover = Math.max(editorSize.width / width, editorSize.height / height);
  return scaleToCover * (1 + (2 * zoom) / 100);
}

/** Moves the picture if it would leave a part of the screen empty. */
export function limitCrop(picture: Size, { zoom, x, y }: Crop): Crop {
  const scale = scaleOf(picture, zoom);
  // Without the limit 0, rounding errors could make these positive.
  const minX = Math.min(editorSize.width - picture.width * scale, 0);
  const minY = Math.min(editorSize.height - picture.height * scale, 0);
  return { zoom, x: clamp(x, minX, 0), y: clamp(y, minY, 0) };
}

/** Changes the zoom. The part of the picture at `fixedPoint` stays there, as long as the picture covers the screen. */
export function zoomCrop(picture: Size, { zoom, x, y }: Crop, newZoom: number, fixedPoint = middle): Crop {
  const limitedZoom = clamp(newZoom, 0, 100);
  const ratio = scaleOf(picture, limitedZoom) / scaleOf(picture, zoom);
  const newX = fixedPoint.x - (fixedPoint.x - x) * ratio;
  const newY = fixedPoint.y - (fixedPoint.y - y) * ratio;
  return limitCrop(picture, { zoom: limitedZoom, x: newX, y: newY });
}

export function centredCrop(picture: Size): Crop {
  const scale = scaleOf(picture, 0);
  const x = middle.x - (picture.width * scale) / 2;
  const y = middle.y - (picture.height * scale) / 2;
  return { zoom: 0, x, y };
}

/** Paints the part of the picture that the screen shows. The canvas can have another size than the editor. */
export function paintCrop(canvas: HTMLCanvasElement, picture: Picture, crop: Crop): void {
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  // This colour shows through transparent parts of the picture.
  context.fillStyle = '#141414';
  context.fillRect(0, 0, canvas.width, canvas.height);
  const pixelsPerEditorPx = canvas.width / editorSize.width;
  const pictureScale = scaleOf(picture, crop.zoom) * pixelsPerEditorPx;
  context.drawImage(
    picture,
    crop.x * pixelsPerEditorPx,
    crop.y * pixelsPerEditorPx,
    picture.width * pictureScale,
    picture.height * pictureScale,
  );
}
