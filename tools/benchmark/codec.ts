import type { Profile } from '../../src/common/records/profile.ts';
import { imageLength, protocols } from '#main/hid/protocol/protocol.ts';
import { profileResolverV6 } from '../../src/main/hid/families/v6.ts';
import { profileResolverZ9CE } from '../../src/main/hid/families/z9ce.ts';
import { profileResolverH5ProCE } from '../../src/main/hid/families/h5-pro-ce.ts';
import { profileResolverW4_8K } from '../../src/main/hid/families/w4-8k.ts';
import { percentile, type Figure } from './figures.ts';

const RUNS = 5000;

const families = [
  ['V6', profileResolverV6],
  ['Z9CE', profileResolverZ9CE],
  ['H5ProCE', profileResolverH5ProCE],
  ['W4_8K', profileResolverW4_8K],
] as const;

/** The median duration of a call, in µs. */
function medianTime(run: () => unknown): number {
  const times = Array.from({ length: RUNS }, () => {
    const begin = performance.now();
    run();
    return (performance.now() - begin) * 1000;
  });
  return percentile(times, 0.5);
}

/** Measures how long it takes to convert a profile from and to the image that a controller stores. */
export const measureCodecs = (): Figure[] =>
  families.flatMap(([model, { fromBytes, fromModel }]) => {
    const empty = Array(imageLength(protocols[model], 1)).fill(0);
    const image = fromModel(fromBytes(empty), empty);
    const profile = fromBytes(image) as Profile;
    return [
      { what: `decoding a ${model} profile`, value: medianTime(() => fromBytes(image)), unit: 'µs' },
      { what: `encoding a ${model} profile`, value: medianTime(() => fromModel(profile, image)), unit: 'µs' },
    ];
  });
