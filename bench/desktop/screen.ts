import type { Display, Rectangle, Screen } from 'electron';
import { requireReady } from './system.ts';

export interface DisplayOutline {
  bounds: Rectangle;
  workArea?: Rectangle;
  scaleFactor?: number;
}

const sizeOf = ({ width, height }: Rectangle) => ({ width, height });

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

/** The height of the task bar at the bottom of the default display. */
const TASK_BAR_HEIGHT = 40;
const defaultDisplay: DisplayOutline = {
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1080 - TASK_BAR_HEIGHT },
};

/** The area that two rectangles share. If they don't overlap, a negative number that grows with their distance. */
function overlap(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return width > 0 && height > 0 ? width * height : Math.min(width, 0) + Math.min(height, 0);
}

let displays = [displayFrom(defaultDisplay, 0)];

function allDisplays(): Display[] {
  requireReady('The screen');
  return displays;
}

export const screen: Pick<Screen, 'getDisplayMatching' | 'getPrimaryDisplay'> = {
  getPrimaryDisplay: () => allDisplays()[0]!,
  getDisplayMatching(area) {
    const sharedArea = (display: Display): number => overlap(display.bounds, area);
    return allDisplays().reduce((best, display) => (sharedArea(display) > sharedArea(best) ? display : best));
  },
};

export const setDisplays = (outlines: DisplayOutline[]): void => void (displays = outlines.map(displayFrom));
