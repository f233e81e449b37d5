import { expect, it } from 'vitest';
import { centred, movedTo, scaleOf, view, zoomedTo } from './crop.ts';

const wide = { width: 1000, height: 100 };

it.each([
  ['as small as the screen', { width: 160, height: 80 }, [2, 6]],
  ['wide', wide, [1.6, 3 * 1.6]],
  ['high', { width: 80, height: 4000 }, [4, 12]],
])(
  'covers the screen with a picture that is %s, and enlarges it up to three times that',
  (_, picture, scales) => {
    expect([0, 100].map((zoom) => scaleOf(picture, zoom))).toEqual(scales);
    for (const zoom of [0, 33, 100])
      for (const far of [-1e6, 1e6]) {
        const { x, y } = movedTo(picture, { zoom, x: far, y: far });
        const scale = scaleOf(picture, zoom);
        expect(Math.max(x, y)).toBeLessThanOrEqual(0);
        expect(x + picture.width * scale).toBeGreaterThan(view.width - 1e-6);
        expect(y + picture.height * scale).toBeGreaterThan(view.height - 1e-6);
      }
  },
);

it('keeps what is under the pointer there while it zooms, and the picture where zoom ends', () => {
  const start = centred(wide);
  expect(start).toEqual({ zoom: 0, x: -640, y: 0 });
  const pointer = { x: 40, y: 120 };
  const seen = ({ zoom, x, y }: typeof start) => {
    const scale = scaleOf(wide, zoom);
    return [(pointer.x - x) / scale, (pointer.y - y) / scale].map((place) => place.toFixed(6));
  };
  const closer = zoomedTo(wide, start, 35, pointer);
  expect(seen(closer)).toEqual(seen(start));
  expect(zoomedTo(wide, start, -5, pointer)).toEqual(start);
  const closest = zoomedTo(wide, closer, 100, pointer);
  expect(zoomedTo(wide, closest, 105, pointer)).toEqual(closest);
});
