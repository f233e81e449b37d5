import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { glassWindows, lightLines } from '../../../ui/widgets/pictures/lights.ts';
import { el, faint, lighter, lightness, line, path, type Markup, type Paints } from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { panelColour } from './panels.ts';
import { idleScreen, screenSize } from './idle-screen.ts';

/** Milky lines where the page lays the live lights over the picture; without them the lines shine themselves. */
export function lightRecesses(folder: string, edition: Edition, isStill: boolean): Markup {
  const { shell, lights } = edition;
  const all = lightLines(folder).map((light) => {
    // Rings lie round the home key.
    const ground = light.ends ? shell : panelColour(folder, edition);
    return { ...light, isDark: lightness(ground) < 0.5 };
  });
  /** Layer by layer, because lines may meet. */
  const layer = (onDark: string, onLight: string, more: number, share = 1, transform?: string): Markup =>
    all
      .map(({ path: d, width, isDark }) =>
        path(d, { ...line(isDark ? onDark : onLight, width * share + more), transform }),
      )
      .join('');
  if (isStill) {
    const [glow, core] = [faint(lights, 0.13), lighter(lights, 0.6)];
    return [
      ...[10, 7, 4].map((more) => layer(glow, glow, more)),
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

/** Smoked glass in front of lamps or a screen. */
export function glass(paints: Paints, folder: string, edition: Edition, isStill: boolean): Markup {
  const window = glassWindows[modelOf(folder)];
  if (!window) return '';
  const { x, y, width, height, round, screen } = window;
  const ground = panelColour(folder, edition);
  const frame = (more: number, fill: string): Markup =>
    el('rect', {
      x: x - more,
      y: y - more,
      width: width + 2 * more,
      height: height + 2 * more,
      rx: round + more,
      fill,
    });
  return (
    frame(2.2, paints.down(faint('#000000', 0.5), faint('#ffffff', lightness(ground) < 0.5 ? 0.3 : 0.95))) +
    frame(1.2, '#0a0a0d') +
    frame(0, paints.down('#1b1c22', [0.5, '#0b0b0f'], '#121318')) +
    (isStill && screen
      ? el(
          'svg',
          { ...screen, viewBox: `0 0 ${screenSize.width} ${screenSize.height}` },
          idleScreen(paints, folder, edition),
        )
      : '')
  );
}
