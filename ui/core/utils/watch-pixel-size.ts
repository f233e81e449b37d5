import { onMounted, onScopeDispose } from 'vue';

/**
 * Calls `draw` with an element's size in screen pixels, now and whenever it changes. For canvases, and for drawings that
 * align with the screen's pixels.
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
    // An observer always reports the size of a newly observed element, so observing it again calls `draw`.
    const observe = (): void => {
      observer.unobserve(element);
      observer.observe(element, { box: 'device-pixel-content-box' });
    };
    observe();
    // After the graphics process has restarted, all canvases are empty. Their event doesn't bubble, so it is captured.
    element.addEventListener('contextrestored', observe, { capture: true });
    onScopeDispose(() => {
      element.removeEventListener('contextrestored', observe, { capture: true });
      observer.disconnect();
    });
  });
}
