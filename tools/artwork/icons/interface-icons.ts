import { pathThrough, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { gamepad } from './gamepad.ts';
import type { Icon } from './icon.ts';
import { arrowHeads, roundRect, pill, rays, circleAt } from './shapes.ts';

/** A cogwheel. Each of its eight teeth has two points on the outside, and two on the rim beside the tooth. */
const cog = pathThrough(
  Array.from({ length: 32 }, (_, index): Point => {
    const isOnTooth = index % 4 < 2;
    const distance = isOnTooth ? 9.1 : 6.7;
    const angle = (Math.PI / 16) * (index - 0.5);
    return [12 + distance * Math.sin(angle), 12 - distance * Math.cos(angle)];
  }),
);
const lens = `${circleAt(10.5, 10.5, 7)}M15.6 15.6L20.5 20.5`;
const bolt = 'M13.5 2.5L5 13.5H11L9.5 21.5L19 10H12.8Z';
const play = 'M8 5.5L18.5 12L8 18.5Z';
export const resetArrow = 'M4 4.5V9.5H9M4.3 9.5A8.1 8.1 0 1 1 4.2 14.3';

/** The icon of an animation: its number, with rays around it. */
const shiningNumber = (number: string): Icon => ({
  soft: rays(8, { start: 9, end: 10.8 }),
  words: { [number]: [12, 12, 8.6] },
});

/** The M key, a plus and the right stick, which players use together to switch to another slot. */
const slotSwitch = {
  line: `${pill(1, 8, 24, 16)}M33.5 13.2V18.8M30.7 16H36.3${circleAt(59, 16, 7)}`,
  words: { M: [13, 16, 7], R: [59.2, 16, 6.4] },
} satisfies Icon;
const slotTile = (index: number): string => roundRect(82 + 9 * index, 11, 5, 10, 1.5);

/** The icons by their paths in the folder `icons`. */
export const interfaceIcons: Record<string, Icon> = {
  plus: { line: 'M12 5V19M5 12H19' },
  reduce: { line: 'M5 12H19' },
  close: { line: 'M6 6L18 18M18 6L6 18' },
  goback: { line: 'M19.5 12H4.5M10.5 6L4.5 12L10.5 18' },
  'arrow-left': { line: 'M14.8 5L8 12L14.8 19' },
  'arrow-right': { line: 'M9.2 5L16 12L9.2 19' },
  flash: { line: bolt, solid: bolt },
  question: {
    line: 'M8.4 8.6A3.7 3.7 0 1 1 13.6 12C12.5 12.6 12 13.3 12 14.6',
    solid: circleAt(12, 18.6, 1.2),
  },
  copy: {
    line: roundRect(8.5, 8.5, 12, 12, 3),
    soft: 'M15.5 5.5A2 2 0 0 0 13.5 3.5H6.5A3 3 0 0 0 3.5 6.5V13.5A2 2 0 0 0 5.5 15.5',
  },
  paste: {
    line: `${roundRect(9, 2.8, 6, 4, 1.5)}M12 10.8V16.8M9.2 14.2L12 17L14.8 14.2`,
    soft: 'M9 4.8H8A3 3 0 0 0 5 7.8V18.2A3 3 0 0 0 8 21.2H16A3 3 0 0 0 19 18.2V7.8A3 3 0 0 0 16 4.8H15',
  },
  Shift: { line: `${circleAt(12, 12, 10.6)}M12 6L17.4 11.4H14.6V16.6H9.4V11.4H6.6Z` },
  'zoom-in': { line: `${lens}M10.5 7.5V13.5M7.5 10.5H13.5` },
  'zoom-out': { line: `${lens}M7.5 10.5H13.5` },
  play: { line: play, solid: play },
  pause: { solid: roundRect(6.5, 5, 4, 14, 1.2) + roundRect(13.5, 5, 4, 14, 1.2) },
  recordStart: { soft: circleAt(12, 12, 9), solid: circleAt(12, 12, 5) },
  recordStop: { soft: circleAt(12, 12, 9), solid: roundRect(8, 8, 8, 8, 1.5) },

  'btns/setting': { line: cog + circleAt(12, 12, 3) },
  'btns/info': { line: `${circleAt(12, 12, 9)}M12 11.2V16.2`, solid: circleAt(12, 7.8, 1.15) },
  'btns/update': { line: `${circleAt(12, 12, 9)}M12 16.2V8M8.4 11.4L12 7.8L15.6 11.4` },
  'btns/reset': { line: resetArrow },
  'btns/testing': {
    line: `${gamepad(12, 12)}M8.2 8.9V12.5M6.4 10.7H10`,
    solid: circleAt(14.6, 12, 1.05) + circleAt(17, 9.6, 1.05),
  },
  'btns/home': {
    line: 'M3.5 11.3L12 4L20.5 11.3M6 9.5V18A2 2 0 0 0 8 20H16A2 2 0 0 0 18 18V9.5M10 20V14.5H14V20',
  },
  'btns/sun': { line: circleAt(12, 12, 4) + rays(8, { start: 7.4, end: 9.4 }) },
  'btns/moon': { line: 'M20 14.3A8.6 8.6 0 1 1 9.7 4A7 7 0 0 0 20 14.3Z' },

  'lights/1': shiningNumber('1'),
  'lights/2': shiningNumber('2'),
  'lights/3': shiningNumber('3'),
  'lights/4': shiningNumber('4'),
  'lights/5': shiningNumber('5'),

  'm-plus-rs': { ...slotSwitch, size: [75, 32], solid: arrowHeads([59, 16], 11, ['left', 'right']) },
  'm-plus-rs-full': {
    ...slotSwitch,
    size: [116, 32],
    line: slotSwitch.line + slotTile(0),
    solid: arrowHeads([59, 16], 11) + slotTile(0),
    soft: slotTile(1) + slotTile(2) + slotTile(3),
  },
  'keys/M': { size: [40, 24], line: pill(1, 1, 38, 22), words: { M: [20, 12, 9] } },
  'keys/B': { line: circleAt(12, 12, 11), words: { B: [12.2, 12, 9.6] } },
  'keys/MPlusMenu': {
    size: [94, 24],
    line: `${pill(1, 1, 38, 22)}M47 8.5V15.5M43.5 12H50.5${pill(55, 1, 38, 22)}M69.5 8H78.5M69.5 12H78.5M69.5 16H78.5`,
    words: { M: [20, 12, 9] },
  },
};
