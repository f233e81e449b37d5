export interface Figure {
  what: string;
  value: number;
  /** `dots` is processor load: 1 is the load of a page that only moves two dots. */
  unit: 'ms' | 'µs' | 'KB' | 'MB' | '%' | 'dots' | 'reports' | 'bytes' | 'frames';
  /** The target. Without it, the value is only for information. */
  atMost?: number;
}

/** Returns the value below which a share of all values lies. A share of 0.5 gives the median. NaN without values. */
export function percentile(values: number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  const index = Math.floor(sorted.length * share);
  return sorted[Math.min(index, sorted.length - 1)] ?? NaN;
}

export const median = (values: number[]): number => percentile(values, 0.5);

type Row = [what: string, value: string, target: string, verdict: string];

function rowOf({ what, value, unit, atMost }: Figure): Row {
  const shownValue = `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`;
  if (atMost === undefined) return [what, shownValue, '', ''];
  return [what, shownValue, `≤ ${atMost} ${unit}`, value <= atMost ? 'met' : 'missed'];
}

export function formatTable(figures: Figure[]): string {
  const rows: Row[] = [['measured', 'value', 'target', ''], ...figures.map(rowOf)];
  const widthOf = (column: number): number => Math.max(...rows.map((row) => row[column]!.length));
  const [whatWidth, valueWidth, targetWidth] = [widthOf(0), widthOf(1), widthOf(2)];
  const lines = rows.map(([what, value, target, verdict]) =>
    [what.padEnd(whatWidth), value.padStart(valueWidth), target.padStart(targetWidth), verdict].join('  '),
  );
  return lines.map((line) => line.trimEnd()).join('\n');
}
