import { expect, it } from 'vitest';
import { HeldImages, ImageRead } from './held-images.ts';
import { protocols } from './protocol/protocol.ts';

it('takes an image only when it is whole, whatever comes twice or late', () => {
  const image = Array.from({ length: 680 }, (_, at) => at % 251);
  const read = new ImageRead(protocols.V6, 1);
  const part = (from: number, to: number): number[] | undefined => read.put(from, image.slice(from, to));
  expect(part(638, 680)).toBeUndefined();
  expect(part(0, 400)).toBeUndefined();
  expect(part(0, 400)).toBeUndefined();
  expect(part(638, 680)).toBeUndefined();
  expect(part(380, 638)).toEqual(image);
});

it('writes from the first to the last change, and again what a lost report took along', () => {
  const images = new HeldImages();
  const image = Array(680).fill(0);
  images.set(1, image);
  expect(images.change(1, image)).toEqual([]);

  const edited = image.with(10, 1).with(80, 2);
  const [first, second] = images.change(1, edited);
  expect(first!.slice(0, 7)).toEqual([15, 3, 1, 0, 10, 58, 1]);
  expect(second!.slice(0, 6)).toEqual([15, 3, 1, 0, 68, 13]);
  expect(images.change(1, edited)).toEqual([]);

  images.lose(second!);
  expect(images.change(1, edited)).toEqual([second]);
  images.lose(second!);
  images.put(1, 60, Array(30).fill(2));
  expect(images.change(1, Array.from(images.get(1)!))).toEqual([]);
});
