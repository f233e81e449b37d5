import { ref, shallowRef } from 'vue';
import { onSubjectSwitch } from '#ui/core/store/subject.ts';
import { dragDetector } from '#ui/core/utils/drag-detector.ts';
import { clamp } from '#ui/core/utils/numbers.ts';
import {
  dragSpeed,
  nearestHandle,
  moveHandleToShare,
  shareOf,
  SLOW_DISTANCE,
  type Handle,
  type Range,
  type Scale,
} from './slider-values.ts';

/** The slider whose handles are dragged. All values are functions, since they can change during a drag. */
interface DraggedSlider {
  track: () => Element;
  scale: () => Scale;
  range: () => Range;
  /** The handle that moves if the track is pressed exactly in the middle between both handles. */
  preferredHandle: () => Handle;
  /**
   * How far a handle moves for each px of the pointer. Undefined if the handle is slower while the pointer is above or
   * below the track.
   */
  fixedDragSpeed: () => number | undefined;
  /** Values that are at most this far from a handle have no preview. */
  maxDistanceWithoutPreview: () => number;
  changeRange(range: Range): void;
}

/** Lets the player move a slider's handles by mouse, by pressing the track or dragging a handle. */
export function useHandleDrag({
  track,
  scale,
  range,
  preferredHandle,
  fixedDragSpeed,
  maxDistanceWithoutPreview,
  changeRange,
}: DraggedSlider) {
  const isPressed = ref(false);
  /** The handle that the player is dragging, or has dragged last. */
  const draggedHandle = ref<Handle>('end');
  /** Whether the dragged handle is at its slowest, since the pointer is far above or below the track. */
  const isSlow = ref(false);
  /** The value that a press would choose now, and its place on the track. */
  const preview = shallowRef<{ share: number; value: number }>();

  /** The track's place in the window. Only measured when the pointer enters or presses the track, as this is slow. */
  let trackBox = new DOMRect();
  /** The pointer's x at the previous event of the press. */
  let previousX = 0;
  /** Tells for a later event of the press whether the press has become a drag. */
  let hasBecomeDrag: ReturnType<typeof dragDetector>;
  /** The dragged handle's place without its limits: it can lie between two steps, or beyond the ends of the track. */
  let draggedShare = 0;

  function measureTrack(): void {
    trackBox = track().getBoundingClientRect();
  }

  /** The pointer's place on the track: from 0 at its left end to 1 at its right end. */
  const shareAt = (clientX: number): number => clamp((clientX - trackBox.left) / trackBox.width, 0, 1);

  /** Called for each press. `handleShare` is the handle's place on the track, from 0 (left end) to 1 (right end). */
  function startPress(event: PointerEvent, handle: Handle, handleShare: number): void {
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    isPressed.value = true;
    draggedHandle.value = handle;
    draggedShare = handleShare;
    previousX = event.clientX;
    hasBecomeDrag = dragDetector(event);
    // The preview has shown what a press would choose, so it isn't needed any more.
    preview.value = undefined;
  }

  /** Called when the player presses a handle. The handle stays where it is until the pointer moves. */
  function pressHandle(event: PointerEvent, handle: Handle): void {
    measureTrack();
    startPress(event, handle, shareOf(scale(), range()[handle]));
  }

  /**
   * Called when the player presses the track. Moves the nearer handle to the pointer, and lets the player drag it on.
   */
  function pressTrack(event: PointerEvent): void {
    measureTrack();
    const share = shareAt(event.clientX);
    const handle = nearestHandle(scale(), range(), share, preferredHandle());
    startPress(event, handle, share);
    changeRange(moveHandleToShare(scale(), range(), handle, share));
  }

  /**
   * Moves the handle with the pointer. Without a fixed speed, the handle is slower while the pointer is above or below
   * the track, so that the player can hit fine steps.
   */
  function drag(event: PointerEvent): void {
    if (!hasBecomeDrag(event)) return;
    const { clientX, clientY } = event;
    const distanceToTrack = Math.abs(clientY - (trackBox.top + trackBox.bottom) / 2);
    const fixedSpeed = fixedDragSpeed();
    isSlow.value = fixedSpeed === undefined && distanceToTrack >= SLOW_DISTANCE;
    const speed = fixedSpeed ?? dragSpeed(scale(), trackBox.width, distanceToTrack);
    const pointerMove = (clientX - previousX) / trackBox.width;
    draggedShare += pointerMove * speed;
    previousX = clientX;
    changeRange(moveHandleToShare(scale(), range(), draggedHandle.value, draggedShare));
  }

  /** Shows the value that a press would choose here, unless a handle already has nearly the same value. */
  function showPreview({ clientX }: PointerEvent): void {
    const share = shareAt(clientX);
    const handle = nearestHandle(scale(), range(), share, preferredHandle());
    const rangeAfterPress = moveHandleToShare(scale(), range(), handle, share);
    const value = rangeAfterPress[handle];
    const isFarFromHandles = Object.values(range()).every(
      (handleValue) => Math.abs(handleValue - value) > maxDistanceWithoutPreview(),
    );
    preview.value = isFarFromHandles ? { share, value } : undefined;
  }

  function endPress(): void {
    isPressed.value = false;
    isSlow.value = false;
  }
  onSubjectSwitch(endPress);

  return {
    isPressed,
    draggedHandle,
    isSlow,
    preview,
    pressHandle,
    /** Listeners for the track, for `v-bind`. The track also gets the pointer's moves on its handles. */
    events: {
      onPointerenter: measureTrack,
      onPointerdown(event: PointerEvent): void {
        const isLeftButton = event.button === 0;
        if (isLeftButton) pressTrack(event);
      },
      onPointermove: (event: PointerEvent) => (isPressed.value ? drag(event) : showPreview(event)),
      onPointerleave: () => void (preview.value = undefined),
      onLostpointercapture: endPress,
    },
  };
}
