import { onMounted, onUnmounted, watch, type Ref } from 'vue';
import { clamp } from '../utils/numbers.ts';
import { pageZoom } from '../utils/page-zoom.ts';

/** All distances are in px of the window, like those of `getBoundingClientRect`. */
interface BoxLimits {
  /** The distance between the box and its target. */
  gap: number;
  /** The smallest distance to the upper edge of the container. */
  top: number;
  /** The smallest distance to the left and right edges of the container. */
  side: number;
  /** The container that the box stays in. By default, the whole page area. */
  within?: () => Element | null | undefined;
}

/**
 * Keeps a box with `position: fixed` above its target, or to the right of an `areaToAvoid`, at the target's height. If
 * there is no room at the top, the box goes below the target. Returns a function that places the box again.
 *
 * For the arrow that points at the target, CSS gets `data-side` ("above" or "below" the target) and `--pointer`, the
 * distance from the box's left edge to the middle of the target.
 */
export function useAnchoredBox(
  box: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect | undefined,
  { gap, top: topMargin, side: sideMargin, within }: BoxLimits,
  areaToAvoid?: () => DOMRect | undefined,
): () => void {
  /** Puts the box above its target, or to the right of the area to avoid. Without room at the top, it goes below. */
  function place(): void {
    const targetArea = target();
    if (!box.value || !targetArea) return;
    const { style, dataset } = box.value;
    const { width, height } = box.value.getBoundingClientRect();
    const container = within?.() ?? box.value.closest('.app-content') ?? document.body;
    const containerArea = container.getBoundingClientRect();
    const avoidedArea = areaToAvoid?.();

    const targetMiddle = targetArea.left + targetArea.width / 2;
    const wantedLeft = avoidedArea ? avoidedArea.right + gap : targetMiddle - width / 2;
    const minLeft = containerArea.left + sideMargin;
    const maxLeft = containerArea.right - sideMargin - width;
    const left = clamp(wantedLeft, minLeft, maxLeft);

    const topAtTargetHeight = targetArea.top + (targetArea.height - height) / 2;
    const topAboveTarget = targetArea.top - gap - height;
    const wantedTop = avoidedArea ? topAtTargetHeight : topAboveTarget;
    const hasRoomAtTop = wantedTop >= containerArea.top + topMargin;
    const top = hasRoomAtTop ? wantedTop : targetArea.bottom + gap;

    dataset.side = hasRoomAtTop ? 'above' : 'below';
    // Elements are measured in px of the window. A px of the page's styles can be larger.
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
