/** One line of the table. */
export interface Figure {
  what: string;
  value: number;
  /** Dots are what a page takes that only moves two of them. */
  unit: 'ms' | 'µs' | 'KB' | 'MB' | '%' | 'dots' | 'reports' | 'bytes' | 'frames';
  atMost?: number;
}

/** The value below which this share of all values lies. */
export function percentile(values: number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? NaN;
}

export function table(figures: Figure[]): string {
  const rows = figures.map(({ what, value, unit, atMost }) => {
    const target = atMost === undefined ? '' : `≤ ${atMost} ${unit}`;
    const verdict = atMost === undefined ? '' : value <= atMost ? 'met' : 'missed';
    return [what, `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`, target, verdict];
  });
  const cells = [['measured', 'value', 'target', ''], ...rows];
  const width = (column: number): number => Math.max(...cells.map((row) => row[column]?.length ?? 0));
  const line = ([what = '', value = '', target = '', verdict = '']: string[]): string =>
    `${what.padEnd(width(0))}  ${value.padStart(width(1))}  ${target.padStart(width(2))}  ${verdict}`.trimEnd();
  return cells.map(line).join('\n');
}
