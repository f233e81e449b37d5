import { expect, it } from 'vitest';
import { centredCrop, editorSize, limitCrop, scaleOf, zoomCrop } from './crop.ts';

const widePicture = { width: 1000, height: 100 };

it.each([
  ['as small as the screen', { width: 160, height: 80 }, [2, 6]],
  ['wide', widePicture, [1.6, 3 * 1.6]],
  ['high', { width: 80, height: 4000 }, [4, 12]],
])(
  'covers the screen with a picture that is %s, and enlarges it up to three times that',
  (_, picture, scales) => {
    expect([0, 100].map((zoom) => scaleOf(picture, zoom))).toEqual(scales);
    for (const zoom of [0, 33, 100])
      for (const distance of [-1e6, 1e6]) {
        const { x, y } = limitCrop(picture, { zoom, x: distance, y: distance });
        const scale = scaleOf(picture, zoom);
        expect(Math.max(x, y)).toBeLessThanOrEqual(0);
        expect(x + picture.width * scale).toBeGreaterThan(editorSize.width - 1e-6);
        expect(y + picture.height * scale).toBeGreaterThan(editorSize.height - 1e-6);
      }
  },
);

it('keeps the point under the pointer in place while zooming, and stops at the limits', () => {
  const start = centredCrop(widePicture);
  expect(start).toEqual({ zoom: 0, x: -640, y: 0 });
  const pointer = { x: 40, y: 120 };
  const pointUnderPointer = ({ zoom, x, y }: typeof start) => {
    const scale = scaleOf(widePicture, zoom);
    return [(pointer.x - x) / scale, (pointer.y - y) / scale].map((value) => value.toFixed(6));
  };
  const closer = zoomCrop(widePicture, start, 35, pointer);
  expect(pointUnderPointer(closer)).toEqual(pointUnderPointer(start));
  expect(zoomCrop(widePicture, start, -5, pointer)).toEqual(start);
  const closest = zoomCrop(widePicture, closer, 100, pointer);
  expect(zoomCrop(widePicture, closest, 105, pointer)).toEqual(closest);
});
