import { onMounted, onScopeDispose } from 'vue';

/**
 * For a view that draws on canvases: has them drawn when an element gets its size, in pixels of the screen, or another
 * one, and when a new graphics process has lost what they held.
 */
export function followPixels(
  find: () => Element | null | undefined,
  draw: (width: number, height: number) => void,
): void {
  onMounted(() => {
    const element = find();
    if (!element) return;
    const sizes = new ResizeObserver(([entry]) => {
      const { inlineSize, blockSize } = entry!.devicePixelContentBoxSize[0]!;
      draw(inlineSize, blockSize);
    });
    const observe = (): void => {
      sizes.unobserve(element);
      sizes.observe(element, { box: 'device-pixel-content-box' });
    };
    observe();
    element.addEventListener('contextrestored', observe, { capture: true });
    onScopeDispose(() => {
      element.removeEventListener('contextrestored', observe, { capture: true });
      sizes.disconnect();
    });
  });
}
