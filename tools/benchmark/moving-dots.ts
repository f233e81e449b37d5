import type { Page } from 'playwright-core';

/**
 * A page with two moving dots. It receives their positions as often as the program's page receives those of the sticks.
 */
const dotsPage = `
  <style>
    i { position: absolute; width: 12px; height: 12px; border-radius: 50%; background: red; will-change: transform }
  </style>
  <i></i><i></i>
  <script>
    const dots = document.querySelectorAll('i');
    let angle;
    const move = () => {
      dots.forEach(({ style }, index) => {
        const [x, y] = [300 * (index + 1) + 100 * Math.cos(angle), 300 + 100 * Math.sin(angle)];
        style.transform = 'translate(' + x + 'px, ' + y + 'px)';
      });
      angle = undefined;
    };
    const ticks = 'setInterval(() => postMessage(performance.now() / 100), 8)';
    new Worker(URL.createObjectURL(new Blob([ticks]))).onmessage = ({ data }) => {
      if (angle === undefined) requestAnimationFrame(move);
      angle = data;
    };
  </script>`;

/** Measures how much of a processor core a page uses, in per cent, until the returned function is called. */
export async function startLoadMeasurement(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  // Leaves out the time in which the page's thread waits for other programs.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const readBusySeconds = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  const begin = performance.now();
  const busySecondsBefore = await readBusySeconds();
  return async () => {
    const busySeconds = (await readBusySeconds()) - busySecondsBefore;
    const elapsedSeconds = (performance.now() - begin) / 1000;
    return (100 * busySeconds) / elapsedSeconds;
  };
}

/**
 * Runs `measure`, and meanwhile measures the processor load of a page that only moves two dots. Callers divide the
 * program's load by that of the dots: the result, "in dots", hardly depends on the speed of the machine.
 */
export async function measureBesideDots<Result>(
  page: Page,
  measure: () => Promise<Result>,
): Promise<[Result, dotsLoad: number]> {
  const secondPage = await page.context().browser()!.newPage();
  await secondPage.setContent(dotsPage);
  const endMeasurement = await startLoadMeasurement(secondPage);
  const result = await measure();
  const dotsLoad = await endMeasurement();
  await secondPage.close();
  return [result, dotsLoad];
}
