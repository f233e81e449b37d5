import { bodyOf } from '../../../ui/widgets/pictures/bodies.ts';
import { signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  circle,
  withOpacity,
  group,
  lighter,
  lightness,
  lineStyle,
  mix,
  path,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';

export const screenSize = { width: 180, height: 90 };

/** Draws what the screen shows on a new controller: the sign of the home key in front of the shell's decoration. */
export function idleScreen(
  defs: SvgDefs,
  assetsFolder: string,
  { accentColour, ornament, shellColour }: Edition,
): Markup {
  const fillScreen = (fill: string): Markup =>
    path(`M0 0H${screenSize.width}V${screenSize.height}H0Z`, { fill });
  const isDark = lightness(shellColour) < 0.5;
  const baseColour = isDark ? '#08080d' : '#f1f3f7';
  const [upperColour, lowerColour] = isDark
    ? [mix(baseColour, accentColour, 0.45), baseColour]
    : [baseColour, '#c9ced9'];

  const background = fillScreen(defs.gradientDown(upperColour, lowerColour));
  // The decoration is drawn for a whole shell. The screen shows its middle, at half the size.
  const decoration = group(
    { transform: 'scale(.5) translate(-320 -235)' },
    ornament?.(defs, bodyOf(assetsFolder)) ?? '',
  );
  // Weakens the decoration, so that the sign stands out.
  const veil = fillScreen(
    defs.gradientFromCentre(
      { shareOfWidth: 0.6 },
      withOpacity(baseColour, 0.35),
      withOpacity(baseColour, isDark ? 0.75 : 0),
    ),
  );
  const rings = [40, 56, 72].map((radius) => {
    const opacity = 16 / radius - 0.1; // the larger, the weaker
    return circle([90, 45], radius, lineStyle(withOpacity(accentColour, opacity), 1.4));
  });
  const homeSign = group(
    { transform: 'translate(90 44) scale(3)' },
    path(signs.PS!, lineStyle(accentColour, 2.4)),
    path(signs.PS!, lineStyle(lighter(accentColour, 0.6), 0.7)),
  );
  return [background, decoration, veil, ...rings, homeSign].join('');
}
