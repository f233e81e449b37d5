import { gamepad } from './gamepad.ts';
import type { Icon } from './icon.ts';
import { roundRect, circleAt } from './shapes.ts';

const wideSize = [33.6, 24] as const;

export const menuIcons: Record<string, Icon> = {
  Mapping: {
    line: circleAt(12, 5.4, 2.9) + circleAt(18.6, 12, 2.9) + circleAt(5.4, 12, 2.9),
    solid: circleAt(12, 18.6, 3.75),
  },
  Sticks: {
    line: 'M5.2 7.2C5.2 5.2 8.2 3.8 12 3.8S18.8 5.2 18.8 7.2S15.8 10.6 12 10.6S5.2 9.2 5.2 7.2ZM9.8 10.5V16M14.2 10.5V16',
    soft: 'M6.6 12.6C4.4 13.5 3 14.8 3 16.2C3 18.8 7 20.7 12 20.7S21 18.8 21 16.2C21 14.8 19.6 13.5 17.4 12.6',
  },
  Motion: {
    line: `${circleAt(12, 12, 3.2)}M12 3A4 9 0 0 0 12 21M21 12A9 4 0 0 1 3 12`,
    soft: 'M12 3A4 9 0 0 1 12 21M21 12A9 4 0 0 0 3 12',
  },
  Triggers: {
    line:
      'M8.6 3.6A1.3 1.3 0 0 1 10 4.9V18.5A2 2 0 0 1 8 20.5H5.5A2 2 0 0 1 3.5 18.5V9.8A6.2 6.2 0 0 1 8.6 3.6Z' +
      'M15.4 3.6A1.3 1.3 0 0 0 14 4.9V18.5A2 2 0 0 0 16 20.5H18.5A2 2 0 0 0 20.5 18.5V9.8A6.2 6.2 0 0 0 15.4 3.6Z',
    background: 'M3.5 11H10V20.5H5.5A2 2 0 0 1 3.5 18.5ZM20.5 15.5H14V20.5H18.5A2 2 0 0 0 20.5 18.5Z',
  },
  Motors: {
    line: `${gamepad(12, 13.2, 0.86)}M5.2 4.6C3.6 5.8 2.5 7.5 2.2 9.6M18.8 4.6C20.4 5.8 21.5 7.5 21.8 9.6`,
  },
  Lights: {
    line: 'M9 17.5C9 15 5.7 13.6 5.7 9.3A6.3 6.3 0 0 1 18.3 9.3C18.3 13.6 15 15 15 17.5ZM10 20.8H14',
  },
  Screen: {
    line: `${roundRect(3, 5, 18, 14, 3)}M3.5 16.5L8.5 11.5L12.5 15.5L15 13L20 17.5`,
    solid: circleAt(15.8, 9, 1.3),
  },
  PollingRate: { line: 'M5 18.2A9 9 0 1 1 19 18.2M12 13.5L16 8.8', solid: circleAt(12, 13.5, 1.8) },

  LB: {
    size: wideSize,
    line: 'M11.5 3.5H28A3 3 0 0 1 31 6.5V17.5A3 3 0 0 1 28 20.5H5.6A3 3 0 0 1 2.6 17.5V12.4A8.9 8.9 0 0 1 11.5 3.5Z',
    words: { LB: [17.4, 12, 8.4] },
  },
  RB: {
    size: wideSize,
    line: 'M22.1 3.5H5.6A3 3 0 0 0 2.6 6.5V17.5A3 3 0 0 0 5.6 20.5H28A3 3 0 0 0 31 17.5V12.4A8.9 8.9 0 0 0 22.1 3.5Z',
    words: { RB: [16.2, 12, 8.4] },
  },
  LT: {
    size: wideSize,
    line: 'M17 1.5H25A3.5 3.5 0 0 1 28.5 5V19A3.5 3.5 0 0 1 25 22.5H11.5A6.5 6.5 0 0 1 5 16V13.5A12 12 0 0 1 17 1.5Z',
    words: { LT: [17.2, 12.4, 8.4] },
  },
  RT: {
    size: wideSize,
    line: 'M16.6 1.5H8.6A3.5 3.5 0 0 0 5.1 5V19A3.5 3.5 0 0 0 8.6 22.5H22.1A6.5 6.5 0 0 0 28.6 16V13.5A12 12 0 0 0 16.6 1.5Z',
    words: { RT: [16.4, 12.4, 8.4] },
  },
};
