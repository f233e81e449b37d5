import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import { gamepad } from './gamepad.ts';
import type { Icon } from './icon.ts';
import { resetArrow } from './interface-icons.ts';
import { arrowHeads, roundRect, circleAt } from './shapes.ts';

const graphAxes = 'M4 4V20H20';

const curveIcon = (curve: string, ...points: Point[]): Icon => ({
  soft: graphAxes,
  line: curve,
  solid: points.map(([x, y]) => circleAt(x, y, 2)).join(''),
});
const stickIcon = (letter: 'L' | 'R'): Icon => ({
  soft: circleAt(12, 12, 9.1),
  line: circleAt(12, 12, 6),
  words: { [letter]: [12.2, 12, 5.4] },
});

/** The icons by their names in the folder `common/basic`. */
export const settingIcons: Record<string, Icon> = {
  Linear: curveIcon('M7 17L19.5 4.5'),
  Smooth: curveIcon('M7 17C7 9.5 11 4.5 19.5 4.5'),
  Delay: curveIcon('M7 17C15.5 17 11 4.5 19.5 4.5'),
  'Fine-tuning': curveIcon('M7 17L10.2 10.6L15.8 8.8L19.5 4.5', [10.2, 10.6], [15.8, 8.8]),
  Radial: { line: circleAt(12, 12, 9), solid: circleAt(12, 12, 2.2) },
  Raw: { line: roundRect(3.5, 3.5, 17, 17, 3.5), solid: circleAt(12, 12, 2.2) },

  None: { line: `${circleAt(12, 12, 9)}M5.7 5.7L18.3 18.3` },
  LeftStick: stickIcon('L'),
  RightStick: stickIcon('R'),
  Wheel: { soft: circleAt(12, 12, 9.1), solid: arrowHeads([12, 12], 3.4) },
  Mouse: { line: `${roundRect(5.4, 2.6, 13.2, 18.8, 6.6)}M12 7V10.4` },
  'D-Pad': {
    line:
      'M9 4.5A1.5 1.5 0 0 1 10.5 3H13.5A1.5 1.5 0 0 1 15 4.5V9H19.5A1.5 1.5 0 0 1 21 10.5V13.5' +
      'A1.5 1.5 0 0 1 19.5 15H15V19.5A1.5 1.5 0 0 1 13.5 21H10.5A1.5 1.5 0 0 1 9 19.5V15H4.5' +
      'A1.5 1.5 0 0 1 3 13.5V10.5A1.5 1.5 0 0 1 4.5 9H9Z',
  },
  WASD: { words: { W: [12, 6.8, 7], A: [4.2, 17.2, 7], S: [12, 17.2, 7], D: [19.4, 17.2, 7] } },

  'orientation-yaw': {
    background: gamepad(12, 7.6, 0.76),
    line: 'M4 14.2C4 17.8 7.5 20 12 20S20 17.8 20 14.2M1.8 16.6L4 14.2L6.4 16.4M22.2 16.6L20 14.2L17.6 16.4',
  },
  'orientation-roll': {
    background: gamepad(12, 15.6, 0.76),
    line: 'M3.4 9.8A9.2 9.2 0 0 1 20.6 9.8M6.3 8.6L3.4 9.8L2.2 6.9M17.7 8.6L20.6 9.8L21.8 6.9',
  },
  'orientation-combine': {
    background: gamepad(12, 12, 0.66),
    line: 'M4 7.2A9.6 9.6 0 0 1 20 7.2M17.2 6.6L20 7.2L20.6 4.4M4 16.2C4.6 18.8 7.8 20.5 12 20.5S19.4 18.8 20 16.2M1.8 18.4L4 16.2L6.2 18.2',
  },

  Arrow: { line: 'M5 12H19M13 6L19 12L13 18' },
  done: { line: 'M4.5 12.8L9.8 18L19.5 6.5' },
  Global: {
    line: `${circleAt(12, 12, 9)}M3 12H21M12 3C14.4 5.6 15.8 8.7 15.8 12S14.4 18.4 12 21C9.6 18.4 8.2 15.3 8.2 12S9.6 5.6 12 3Z`,
  },
  Computer: { line: `${roundRect(3, 4, 18, 12, 2)}M12 16V20M8 20H16` },
  Edit: {
    line: 'M4 20L5.2 15.2L15.9 4.5A2 2 0 0 1 18.7 4.5L19.5 5.3A2 2 0 0 1 19.5 8.1L8.8 18.8ZM13.6 6.8L17.2 10.4',
  },
  'reset-transparent': { line: resetArrow },
};
