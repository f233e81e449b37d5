import { onMounted, onScopeDispose } from 'vue';

/**
 * For views that draw on canvases: calls `draw` with an element's size in pixels of the screen, at first and whenever
 * the size changes. Also calls it when the graphics process has restarted, after which all canvases are empty.
 */
export function watchPixelSize(
  findElement: () => Element | null | undefined,
  draw: (width: number, height: number) => void,
): void {
  onMounted(() => {
    const element = findElement();
    if (!element) return;
    const observer = new ResizeObserver(([entry]) => {
      const { inlineSize, blockSize } = entry!.devicePixelContentBoxSize[0]!;
      draw(inlineSize, blockSize);
    });
    // An observer always reports the size of a newly observed element, so observing again redraws.
    const observe = (): void => {
      observer.unobserve(element);
      observer.observe(element, { box: 'device-pixel-content-box' });
    };
    observe();
    element.addEventListener('contextrestored', observe, { capture: true });
    onScopeDispose(() => {
      element.removeEventListener('contextrestored', observe, { capture: true });
      observer.disconnect();
    });
  });
}
