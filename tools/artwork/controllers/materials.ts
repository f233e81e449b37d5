import { circle, withOpacity, group, lightness, path, type Markup, type SvgDefs } from '../kit/drawing.ts';
import type { Finish } from '../kit/lighting.ts';

const finishes = {
  matte: { shadowStrength: 0.8, shineStrength: 0.4, shineBlur: 0.22 },
  satin: { shadowStrength: 0.85, shineStrength: 0.5, shineBlur: 0.12 },
  gloss: { shadowStrength: 0.9, shineStrength: 0.8, shineBlur: 0.05 },
  /** For keys with signs, which must stay readable under the reflections. */
  key: { shadowStrength: 0.9, shineStrength: 0.42, shineBlur: 0.1 },
  rubber: { shadowStrength: 0.85, shineStrength: 0.25, shineBlur: 0.25 },
  stickCap: { shadowStrength: 0.9, shineStrength: 0.4, shineBlur: 0.2 },
} satisfies Record<string, Finish>;
export type FinishName = keyof typeof finishes;

/** Returns a finish for a part with this colour. On bright parts, shadows look stronger, so they are drawn weaker. */
export function finishOn(name: FinishName, colour: string): Finish {
  const finish = finishes[name];
  const isBright = lightness(colour) >= 0.6;
  return isBright ? { ...finish, shadowStrength: 0.74 * finish.shadowStrength } : finish;
}

interface GripPattern {
  tileSize: number;
  /** Turns the whole pattern. */
  transform?: string;
  mark(colour: string): Markup;
}

const gripPatterns = {
  dots: {
    tileSize: 5,
    transform: 'rotate(45)',
    mark: (colour) => circle([2.5, 2.5], 1.05, { fill: colour }),
  },
  weave: {
    tileSize: 6,
    transform: 'rotate(45)',
    mark: (colour) => path('M0 1.2H4M3 3V6M1.2 4.2H2', { stroke: colour, 'stroke-width': 1.1 }),
  },
  ribs: {
    tileSize: 4.4,
    transform: 'rotate(-28)',
    mark: (colour) => path('M0 2H4.4', { stroke: colour, 'stroke-width': 1.5 }),
  },
  scales: {
    tileSize: 7,
    mark: (colour) =>
      path('M0 0A3.5 3.5 0 0 0 7 0M-3.5 3.5A3.5 3.5 0 0 0 3.5 3.5A3.5 3.5 0 0 0 10.5 3.5', {
        stroke: colour,
        fill: 'none',
      }),
  },
} satisfies Record<string, GripPattern>;
export type GripPatternName = keyof typeof gripPatterns;

/** Returns a fill for grips with this colour. Its pattern looks pressed in: dark marks with a bright lower edge. */
export function gripPatternFill(defs: SvgDefs, gripColour: string, patternName: GripPatternName): string {
  const { tileSize, transform, mark }: GripPattern = gripPatterns[patternName];
  const brightness = lightness(gripColour);
  const edgeOpacity = brightness < 0.5 ? 0.1 : 0.9;
  // On bright grips, weaker marks are enough.
  const markOpacity = Math.max(0.55 - 1.2 * brightness, 0.16);
  const lowerEdge = group({ transform: 'translate(.35 .5)' }, mark(withOpacity('#ffffff', edgeOpacity)));
  return defs.pattern({ tileSize, transform }, lowerEdge, mark(withOpacity('#000000', markOpacity)));
}
