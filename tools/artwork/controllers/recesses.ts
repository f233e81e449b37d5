import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { glassWindows, lightLines } from '../../../ui/widgets/pictures/lights.ts';
import {
  element,
  withOpacity,
  lighter,
  lightness,
  line,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { panelColour } from './panels.ts';
import { idleScreen, screenSize } from './idle-screen.ts';

/**
 * Draws the lights of a controller. If `isLit`, they shine. Otherwise they are milky lines, over which the page lays
 * the current lights.
 */
export function lightRecesses(folder: string, edition: Edition, isLit: boolean): Markup {
  const { shell, lights } = edition;
  const allLights = lightLines(folder).map((light) => {
    // Lights without ends are rings around the home key, which lies on the plate.
    const background = light.ends ? shell : panelColour(folder, edition);
    return { ...light, isDark: lightness(background) < 0.5 };
  });
  /**
   * Draws one layer of all lights. Where two lights meet, the lower layer of one must not cover the upper one of the
   * other.
   */
  const layer = (
    onDark: string,
    onLight: string,
    extraWidth: number,
    widthShare = 1,
    transform?: string,
  ): Markup =>
    allLights
      .map(({ path: d, width, isDark }) =>
        path(d, { ...line(isDark ? onDark : onLight, width * widthShare + extraWidth), transform }),
      )
      .join('');
  if (isLit) {
    const [glow, core] = [withOpacity(lights, 0.13), lighter(lights, 0.6)];
    return [
      ...[10, 7, 4].map((extraWidth) => layer(glow, glow, extraWidth)),
      layer(lights, lights, 0.6),
      layer(core, core, 0, 0.5),
    ].join('');
  }
  return [
    layer('#4a4b51', '#fbfbfc', 2, 1, 'translate(0 .7)'),
    layer('#050507', '#6d7482', 1.6),
    layer('#74767f', '#c9ced8', 0),
    layer('#92949c', '#eceef3', 0, 0.45),
  ].join('');
}

/** Draws the dark glass in front of lamps or a screen, if the controller has one. */
export function glass(paints: Paints, folder: string, edition: Edition, isLit: boolean): Markup {
  const window = glassWindows[modelOf(folder)];
  if (!window) return '';
  const { x, y, width, height, round, screen } = window;
  const background = panelColour(folder, edition);
  const frame = (margin: number, fill: string): Markup =>
    element('rect', {
      x: x - margin,
      y: y - margin,
      width: width + 2 * margin,
      height: height + 2 * margin,
      rx: round + margin,
      fill,
    });
  return (
    frame(
      2.2,
      paints.gradientDown(
        withOpacity('#000000', 0.5),
        withOpacity('#ffffff', lightness(background) < 0.5 ? 0.3 : 0.95),
      ),
    ) +
    frame(1.2, '#0a0a0d') +
    frame(0, paints.gradientDown('#1b1c22', [0.5, '#0b0b0f'], '#121318')) +
    (isLit && screen
      ? element(
          'svg',
          { ...screen, viewBox: `0 0 ${screenSize.width} ${screenSize.height}` },
          idleScreen(paints, folder, edition),
        )
      : '')
  );
}
