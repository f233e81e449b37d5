import type { Profile } from '../../src/common/records/profile.ts';
import { imageLength, protocols } from '#main/hid/protocol/protocol.ts';
import { profileResolverV6 } from '../../src/main/hid/families/v6.ts';
import { profileResolverZ9CE } from '../../src/main/hid/families/z9ce.ts';
import { profileResolverH5ProCE } from '../../src/main/hid/families/h5-pro-ce.ts';
import { profileResolverW4_8K } from '../../src/main/hid/families/w4-8k.ts';
import { median, type Figure } from './figures.ts';

const MEASURED_CALLS = 5000;

const families = [
  ['V6', profileResolverV6],
  ['Z9CE', profileResolverZ9CE],
  ['H5ProCE', profileResolverH5ProCE],
  ['W4_8K', profileResolverW4_8K],
] as const;

/** Returns the median duration of many calls, in µs. */
function medianTime(call: () => unknown): number {
  const times = Array.from({ length: MEASURED_CALLS }, () => {
    const begin = performance.now();
    call();
    return (performance.now() - begin) * 1000;
  });
  return median(times);
}

export const measureCodecs = (): Figure[] =>
  families.flatMap(([model, { fromBytes, fromModel }]) => {
    const slot = 1;
    // No controller stores only zeros. Decoding them and encoding the profile makes a valid image.
    const zeros = Array(imageLength(protocols[model], slot)).fill(0);
    const image = fromModel(fromBytes(zeros), zeros);
    const profile = fromBytes(image) as Profile;
    return [
      { what: `decoding a ${model} profile`, value: medianTime(() => fromBytes(image)), unit: 'µs' },
      { what: `encoding a ${model} profile`, value: medianTime(() => fromModel(profile, image)), unit: 'µs' },
    ];
  });
