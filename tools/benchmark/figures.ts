/** A measured value, and the highest value that is accepted. */
export interface Figure {
  what: string;
  value: number;
  /** `dots` is processor load: 1 is the load of a page that only moves two dots. */
  unit: 'ms' | 'µs' | 'KB' | 'MB' | '%' | 'dots' | 'reports' | 'bytes' | 'frames';
  atMost?: number;
}

/** The value below which a share of all values lies. The share is between 0 and 1. */
export function percentile(values: number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? NaN;
}

/** Writes one line for each figure, with its target and whether that was met. */
export function formatTable(figures: Figure[]): string {
  const rows = figures.map(({ what, value, unit, atMost }) => {
    const target = atMost === undefined ? '' : `≤ ${atMost} ${unit}`;
    const verdict = atMost === undefined ? '' : value <= atMost ? 'met' : 'missed';
    return [what, `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`, target, verdict];
  });
  const cells = [['measured', 'value', 'target', ''], ...rows];
  const width = (column: number): number => Math.max(...cells.map((row) => row[column]?.length ?? 0));
  const formatRow = ([what = '', value = '', target = '', verdict = '']: string[]): string =>
    `${what.padEnd(width(0))}  ${value.padStart(width(1))}  ${target.padStart(width(2))}  ${verdict}`.trimEnd();
  return cells.map(formatRow).join('\n');
}
