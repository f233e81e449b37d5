import { profileImage } from '../../bench/controllers/family-a/profile.ts';
import type { Profile } from '../../src/common/records/profile.ts';
import { profileResolverV6 } from '../../src/main/hid/family-a/images.ts';
import { percentile, type Figure } from './figures.ts';

const RUNS = 5000;

function medianOf(run: () => unknown): number {
  const times = Array.from({ length: RUNS }, () => {
    const begin = performance.now();
    run();
    return (performance.now() - begin) * 1000;
  });
  return percentile(times, 0.5);
}

export function codec(): Figure[] {
  const image = profileImage('Profile 1');
  const profile = profileResolverV6.fromBytes(image) as Profile;
  return [
    { what: 'decoding a profile', value: medianOf(() => profileResolverV6.fromBytes(image)), unit: 'µs' },
    {
      what: 'encoding a profile',
      value: medianOf(() => profileResolverV6.fromModel(profile, image)),
      unit: 'µs',
    },
  ];
}
