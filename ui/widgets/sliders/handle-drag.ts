import { ref, shallowRef } from 'vue';
import { onSubjectSwitch } from '#ui/core/store/subject.ts';
import { dragFrom } from '#ui/core/utils/drag-from.ts';
import { clamp } from '#ui/core/utils/numbers.ts';
import {
  dragHandle,
  dragRatio,
  handleAt,
  shareOf,
  SLOW_DISTANCE,
  type Handle,
  type Range,
  type Scale,
} from './slider-values.ts';

interface Slider {
  track: () => Element;
  scale: () => Scale;
  range: () => Range;
  /** The handle that moves if the player presses the track exactly between the two. */
  tie: () => Handle;
  /** How far a handle moves for each px of the pointer. Undefined if that depends on the distance to the track. */
  speed: () => number | undefined;
  /** The pointer shows no preview at positions this close to a handle. */
  previewDistance: () => number;
  changeRange(range: Range): void;
}

/**
 * Lets the pointer press the track of a slider, and drag its handles. Reading the layout is slow, so the track is
 * measured only when the pointer enters or presses it.
 */
export function useHandleDrag({ track, scale, range, tie, speed, previewDistance, changeRange }: Slider) {
  const isDragging = ref(false);
  /** The handle that is being dragged, or was last. */
  const draggedHandle = ref<Handle>('end');
  const isSlow = ref(false);
  /** The position that a press would choose, and where it lies on the track. */
  const preview = shallowRef<{ share: number; position: number }>();

  let trackBox = new DOMRect();
  let lastX = 0;
  let isDrag: ReturnType<typeof dragFrom>;
  /**
   * Where the pointer has dragged the handle to, as a share of the track. Unlike the handle itself, this can lie
   * between two steps and beyond the ends.
   */
  let draggedShare = 0;

  const measureTrack = (): void => void (trackBox = track().getBoundingClientRect());
  const shareAt = (clientX: number): number => clamp((clientX - trackBox.left) / trackBox.width, 0, 1);

  function startDrag(event: PointerEvent, handle: Handle): void {
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    draggedHandle.value = handle;
    isDragging.value = true;
    preview.value = undefined;
    lastX = event.clientX;
    isDrag = dragFrom(event);
  }

  function pressHandle(event: PointerEvent, handle: Handle): void {
    measureTrack();
    draggedShare = shareOf(scale(), range()[handle]);
    startDrag(event, handle);
  }

  function pressTrack(event: PointerEvent): void {
    measureTrack();
    draggedShare = shareAt(event.clientX);
    const handle = handleAt(scale(), range(), draggedShare, tie());
    startDrag(event, handle);
    changeRange(dragHandle(scale(), range(), handle, draggedShare));
  }

  function drag(event: PointerEvent): void {
    if (!isDrag(event)) return;
    const { clientX, clientY } = event;
    const distance = Math.abs(clientY - (trackBox.top + trackBox.bottom) / 2);
    isSlow.value = speed() === undefined && distance >= SLOW_DISTANCE;
    const ratio = speed() ?? dragRatio(scale(), trackBox.width, distance);
    draggedShare += ((clientX - lastX) / trackBox.width) * ratio;
    lastX = clientX;
    changeRange(dragHandle(scale(), range(), draggedHandle.value, draggedShare));
  }

  function showPreview({ clientX }: PointerEvent): void {
    const share = shareAt(clientX);
    const handle = handleAt(scale(), range(), share, tie());
    const position = dragHandle(scale(), range(), handle, share)[handle];
    const isAwayFromHandles = Object.values(range()).every(
      (handlePosition) => Math.abs(handlePosition - position) > previewDistance(),
    );
    preview.value = isAwayFromHandles ? { share, position } : undefined;
  }

  function endDrag(): void {
    isDragging.value = false;
    isSlow.value = false;
  }
  onSubjectSwitch(endDrag);

  return {
    isDragging,
    draggedHandle,
    isSlow,
    preview,
    pressHandle,
    /** For the `v-bind` of the track. */
    events: {
      onPointerenter: measureTrack,
      onPointerdown: (event: PointerEvent) => void (event.button === 0 && pressTrack(event)),
      onPointermove: (event: PointerEvent) => (isDragging.value ? drag(event) : showPreview(event)),
      onPointerleave: () => void (preview.value = undefined),
      onLostpointercapture: endDrag,
    },
  };
}
