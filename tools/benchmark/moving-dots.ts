import type { Page } from 'playwright-core';

/**
 * A page with two moving dots. It receives new positions as often as the program's page receives those of the sticks,
 * and moves the dots once a frame.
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

/**
 * Starts to measure how much of a processor core the page uses. The returned function ends the measurement, and
 * resolves to the load in per cent. The work of a graphics card doesn't count.
 */
export async function startLoadMeasurement(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const readBusySeconds = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  const [begin, secondsBefore] = [performance.now(), await readBusySeconds()];
  return async () => {
    const busySeconds = (await readBusySeconds()) - secondsBefore;
    const elapsedSeconds = (performance.now() - begin) / 1000;
    return (100 * busySeconds) / elapsedSeconds;
  };
}

/**
 * Runs a measurement, and meanwhile measures the processor load of a second page that only moves two dots. Returns
 * both. Load depends on the machine and on its other work, so that of the program is given as a multiple of that of the
 * dots.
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
