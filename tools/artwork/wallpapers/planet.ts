import { smoothFall, smoothRise } from '../kit/relief.ts';
import {
  blend,
  fractalNoise,
  withStrength,
  lightOf,
  noise,
  gradient,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

const planetRadius = 50;
const tilt = -0.3;
/** The planet's stripes, from the top (0) to the bottom (1). */
const stripeColourAt = gradient(
  [0, '#ffe0b0'],
  [0.3, '#e98a52'],
  [0.5, '#ffc38a'],
  [0.7, '#b94b4a'],
  [1, '#5e2352'],
);

/**
 * Returns the sunlight on a point of a ball. The sun is at the upper left. The coordinates count from the middle of the
 * ball, as multiples of its radius.
 */
function sunOnBall(x: number, y: number): number {
  const towardsViewer = Math.sqrt(Math.max(0, 1 - x * x - y * y));
  return Math.max(0.02, 0.6 * towardsViewer - 0.62 * x - 0.5 * y);
}

/** Returns the light of the stars, and of two clouds of dust. */
function space(x: number, y: number): Light {
  // The added numbers only choose another part of the pattern.
  const dust = fractalNoise(x / 60 + 3, y / 48 + 1) * fractalNoise(x / 90, y / 40 + 8);
  // The higher the exponent, the more the dust is gathered in a few bright clouds.
  const violetDust = 1.5 * dust ** 2 * smoothFall(40, 330, x);
  const redDust = 1.6 * (dust * fractalNoise(x / 33, y / 30)) ** 1.6;
  return addLights(
    lightOf('#05040f'),
    lightOf('#5a2bd0', violetDust),
    lightOf('#e0407c', redDust),
    lightOf('#e6f2ff', stars(x, y, 0.28)),
  );
}

/** A point of the picture, seen from the middle of the planet. */
interface PlanetPoint {
  rightOfMiddle: number;
  belowMiddle: number;
  /** The same two distances, but turned with the tilted planet. */
  alongEquator: number;
  belowEquator: number;
}

function fromPlanet(x: number, y: number): PlanetPoint {
  const [rightOfMiddle, belowMiddle] = [x - 206, y - 78];
  const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
  const alongEquator = rightOfMiddle * cos + belowMiddle * sin;
  const belowEquator = belowMiddle * cos - rightOfMiddle * sin;
  return { rightOfMiddle, belowMiddle, alongEquator, belowEquator };
}

/** Returns the light of the stripes, which run along the equator in waves. */
function stripeLight({ alongEquator, belowEquator }: PlanetPoint): Light {
  const wave = 0.07 * fractalNoise(alongEquator / 17, belowEquator / 6) + 0.03 * Math.sin(alongEquator / 9);
  // About 0 at the top of the planet, and 1 at the bottom.
  const fromTop = 0.47 + belowEquator / (2.1 * planetRadius);
  return stripeColourAt(fromTop + wave);
}

/** Returns the light of the planet's surface: stripes in the sun, with the shadow of the ring on them. */
function planetSurface(point: PlanetPoint): Light {
  const { rightOfMiddle, belowMiddle, belowEquator } = point;
  const heightSquared = planetRadius ** 2 - rightOfMiddle ** 2 - belowMiddle ** 2;
  // 1 in the middle of the planet, which is nearest to the viewer, and 0 on its edge.
  const nearness = Math.sqrt(Math.max(0, heightSquared)) / planetRadius;
  // The ring's shadow is a curve: 9 above the equator on the planet's edge, and 1 in the middle.
  const shadowAboveEquator = 9 - 8 * nearness;
  const ringShadow = 0.6 * smoothFall(0, 4, Math.abs(belowEquator + shadowAboveEquator));
  const sunlight = sunOnBall(rightOfMiddle / planetRadius, belowMiddle / planetRadius);
  const brightness = 1.25 * sunlight * (1 - ringShadow);
  const violetEdge = lightOf('#7c5cff', 0.3 * (1 - nearness) ** 3);
  return addLights(withStrength(stripeLight(point), brightness), violetEdge);
}

/** Returns how dense the ring is at a distance from the middle of the planet: 0 where there is no ring. */
function ringDensity(distance: number): number {
  const fadeAtEdges = smoothRise(62, 65, distance) * smoothFall(97, 100, distance);
  const fadeAtGap = smoothRise(0.8, 1.6, Math.abs(distance - 84));
  const stripes = 0.32 + 0.6 * noise(distance / 2.1, 4);
  return fadeAtEdges * fadeAtGap * stripes;
}

function moonLight(x: number, y: number): Light | undefined {
  const moonRadius = 10;
  const [moonX, moonY] = [(x - 62) / moonRadius, (y - 44) / moonRadius];
  if (Math.hypot(moonX, moonY) >= 1) return undefined;
  const stains = 0.7 + 0.5 * noise(x / 2.4, y / 2.4);
  return lightOf('#b9c8f0', sunOnBall(moonX, moonY) * stains);
}

/** Returns the light of the planet without its ring, and of space around it. */
function planetInSpace(x: number, y: number): Light {
  const point = fromPlanet(x, y);
  const fromMiddle = Math.hypot(point.rightOfMiddle, point.belowMiddle);
  // The air around the planet shines at the upper left, where the sun is.
  const hazeTowardsSun = smoothFall(-50, 40, point.rightOfMiddle + point.belowMiddle);
  const haze = 0.28 * glow(Math.max(fromMiddle - planetRadius, 0), 7) * hazeTowardsSun;
  const background = addLights(space(x, y), lightOf('#ff9d6b', haze));
  const shareOfPlanet = smoothFall(planetRadius - 0.5, planetRadius + 1, fromMiddle); // between 0 and 1 on its edge
  return blend(background, planetSurface(point), shareOfPlanet);
}

/** A planet with a ring and a moon, lit from one side. */
export const planet: Scene = (x, y) => {
  const moon = moonLight(x, y);
  if (moon) return moon;

  const withoutRing = planetInSpace(x, y);
  const { rightOfMiddle, belowMiddle, alongEquator, belowEquator } = fromPlanet(x, y);
  // The upper half of the ring goes behind the planet.
  const isFarHalf = belowEquator < 0;
  const isHidden = isFarHalf && Math.hypot(rightOfMiddle, belowMiddle) < planetRadius;
  if (isHidden) return withoutRing;
  // The planet's shadow falls on the ring behind it, away from the sun.
  const planetShadow = isFarHalf && rightOfMiddle > 0 ? smoothFall(30, 60, rightOfMiddle) : 0;
  const ring = lightOf('#ffdcae', 1 - 0.75 * planetShadow);
  // The ring is seen from the side: its height is a fifth of its width.
  const distanceOnRing = Math.hypot(alongEquator, belowEquator / 0.2);
  return blend(withoutRing, ring, ringDensity(distanceOnRing));
};
