import type { Page } from 'playwright-core';

/** They hear of their places as often as the program's page of its sticks, and move with every frame. */
const dots = `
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
 * Measures from now until the answer is called: the share of a core that the page takes, in per cent. What a graphics
 * card does elsewhere is left out.
 */
export async function measureShare(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const seconds = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  const [begin, before] = [performance.now(), await seconds()];
  return async () => ((await seconds()) - before) / ((performance.now() - begin) / 100_000);
}

/**
 * A share of a core depends on the machine, and on what else that does. So a second page, which only moves two dots, is
 * measured at the same time: its share comes second.
 */
export async function besideDots<Result>(
  page: Page,
  measure: () => Promise<Result>,
): Promise<[Result, dots: number]> {
  const beside = await page.context().browser()!.newPage();
  await beside.setContent(dots);
  const share = await measureShare(beside);
  const result = await measure();
  const shareOfDots = await share();
  await beside.close();
  return [result, shareOfDots];
}
