import type { Display, Rectangle, Screen } from 'electron';
import { throwIfTooEarly } from './system.ts';

/** The properties in which displays differ. By default, there is no task bar and no scaling. */
export interface DisplayOutline {
  bounds: Rectangle;
  workArea?: Rectangle;
  scaleFactor?: number;
}

const sizeOf = ({ width, height }: Rectangle) => ({ width, height });

/** Completes a display. The program doesn't use the properties that are the same for all. */
const displayFrom = (
  { bounds, workArea = bounds, scaleFactor = 1 }: DisplayOutline,
  index: number,
): Display => ({
  id: index + 1,
  label: `Display ${index + 1}`,
  bounds,
  size: sizeOf(bounds),
  workArea,
  workAreaSize: sizeOf(workArea),
  scaleFactor,
  nativeOrigin: { x: bounds.x * scaleFactor, y: bounds.y * scaleFactor },
  rotation: 0,
  internal: false,
  detected: true,
  colorDepth: 24,
  depthPerComponent: 8,
  colorSpace: '',
  displayFrequency: 60,
  monochrome: false,
  maximumCursorSize: { width: 64, height: 64 },
  accelerometerSupport: 'unknown',
  touchSupport: 'unknown',
});

/** At the bottom of the default display. */
const TASK_BAR_HEIGHT = 40;
const defaultDisplay: DisplayOutline = {
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1080 - TASK_BAR_HEIGHT },
};

/** Returns the area that two rectangles share, or else minus their distance. So nearer ones have a higher number. */
function overlap(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  const doOverlap = width > 0 && height > 0;
  return doOverlap ? width * height : Math.min(width, 0) + Math.min(height, 0);
}

let displays = [displayFrom(defaultDisplay, 0)];

/** Returns all displays. Throws if the program asks for them before the event `ready`. */
function allDisplays(): Display[] {
  throwIfTooEarly('The screen');
  return displays;
}

/** Replaces Electron's `screen`, which tells the program where it can place its window. */
export const screen: Pick<Screen, 'getDisplayMatching' | 'getPrimaryDisplay'> = {
  getPrimaryDisplay: () => allDisplays()[0]!,
  /** Returns the display that shows most of a rectangle, or else the nearest one. */
  getDisplayMatching(rectangle) {
    const overlapWith = (display: Display): number => overlap(display.bounds, rectangle);
    return allDisplays().reduce((best, display) =>
      overlapWith(display) > overlapWith(best) ? display : best,
    );
  },
};

/** Replaces all displays. The first one is the primary display. */
export function setDisplays(outlines: DisplayOutline[]): void {
  displays = outlines.map(displayFrom);
}
