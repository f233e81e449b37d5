import { onMounted, onUnmounted, watch, type Ref } from 'vue';
import { clamp } from '../utils/numbers.ts';
import { pageZoom } from '../utils/page-zoom.ts';

interface Distances {
  /** To the target. */
  gap: number;
  /** To the edges of the page area, or of what else the box stays in. */
  top: number;
  side: number;
  within?: () => Element | null | undefined;
}

/**
 * Keeps a box, fixed in the window, above its target, or below it where there is no room. The box learns the side
 * as `data-side`, and as `--pointer` how far from its left edge the target's middle is. What must not be covered has
 * the box on its right.
 */
export function useBeside(
  box: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect | undefined,
  { gap, top: topMargin, side, within }: Distances,
  uncovered?: () => DOMRect | undefined,
): () => void {
  function place(): void {
    const area = target();
    if (!box.value || !area) return;
    const { style, dataset } = box.value;
    const { width, height } = box.value.getBoundingClientRect();
    const page = (within?.() ?? box.value.closest('.app-content') ?? document.body).getBoundingClientRect();
    const middle = area.left + area.width / 2;
    const panel = uncovered?.();
    const left = clamp(
      panel ? panel.right + gap : middle - width / 2,
      page.left + side,
      page.right - side - width,
    );
    const above = panel ? area.top + (area.height - height) / 2 : area.top - gap - height;
    const isAbove = above >= page.top + topMargin;
    dataset.side = isAbove ? 'above' : 'below';
    const zoom = pageZoom();
    style.left = `${left / zoom}px`;
    style.top = `${(isAbove ? above : area.bottom + gap) / zoom}px`;
    style.setProperty('--pointer', `${(middle - left) / zoom}px`);
  }

  watch([box, target], place, { flush: 'post' });
  onMounted(() => {
    window.addEventListener('resize', place);
    window.addEventListener('scroll', place, true);
  });
  onUnmounted(() => {
    window.removeEventListener('resize', place);
    window.removeEventListener('scroll', place, true);
  });
  return place;
}
