import { onMounted, onUnmounted, watch, type Ref } from 'vue';
import { clamp } from '../utils/numbers.ts';
import { pageZoom } from '../utils/page-zoom.ts';

/** Distances that the box keeps, in px as `getBoundingClientRect` counts them. */
interface Distances {
  /** To its target. */
  gap: number;
  /** To the upper edge of the container. */
  top: number;
  /** To the left and the right edge of the container. */
  side: number;
  /** The container that the box stays in. Without one, this is the whole page area. */
  within?: () => Element | null | undefined;
}

/**
 * Keeps a box with `position: fixed` above its target, or below it if there is no room above. If `uncovered` returns an
 * area, the box is placed to the right of that area instead. Returns a function that places the box again.
 *
 * The box gets the attribute `data-side` ("above" or "below"), and the style variable `--pointer`: how far the middle
 * of the target is from the left edge of the box.
 */
export function useAnchoredBox(
  box: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect | undefined,
  { gap, top: topMargin, side: sideMargin, within }: Distances,
  uncovered?: () => DOMRect | undefined,
): () => void {
  function place(): void {
    const targetArea = target();
    if (!box.value || !targetArea) return;
    const { style, dataset } = box.value;
    const { width, height } = box.value.getBoundingClientRect();
    const container = within?.() ?? box.value.closest('.app-content') ?? document.body;
    const containerArea = container.getBoundingClientRect();
    const uncoveredArea = uncovered?.();

    const targetMiddle = targetArea.left + targetArea.width / 2;
    const left = clamp(
      uncoveredArea ? uncoveredArea.right + gap : targetMiddle - width / 2,
      containerArea.left + sideMargin,
      containerArea.right - sideMargin - width,
    );
    const topAbove = uncoveredArea
      ? targetArea.top + (targetArea.height - height) / 2
      : targetArea.top - gap - height;
    const fitsAbove = topAbove >= containerArea.top + topMargin;
    const top = fitsAbove ? topAbove : targetArea.bottom + gap;

    dataset.side = fitsAbove ? 'above' : 'below';
    const zoom = pageZoom();
    style.left = `${left / zoom}px`;
    style.top = `${top / zoom}px`;
    style.setProperty('--pointer', `${(targetMiddle - left) / zoom}px`);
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
