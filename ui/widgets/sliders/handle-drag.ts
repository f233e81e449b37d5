import { ref, shallowRef } from 'vue';
import { onOtherSubject } from '#ui/core/store/subject.ts';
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
  tie: () => Handle;
  /** How far a handle follows the pointer, when that is always the same. */
  speed: () => number | undefined;
  /** A value that lies so close to a handle's needs no preview. */
  nearness: () => number;
  report(range: Range): void;
}

/** Presses on the track and drags of its handles. The layout is only read when the pointer comes or presses. */
export function useHandleDrag({ track, scale, range, tie, speed, nearness, report }: Slider) {
  const isDragging = ref(false);
  /** The handle that was dragged last. */
  const dragged = ref<Handle>('end');
  const isSlow = ref(false);
  /** What a press would give. */
  const preview = shallowRef<{ share: number; value: number }>();

  let box = new DOMRect();
  let x = 0;
  let isDrag: ReturnType<typeof dragFrom>;
  /** Where the pointer has dragged the handle to, also beyond the ends and between two steps. */
  let share = 0;

  const measure = (): void => void (box = track().getBoundingClientRect());
  const shareAt = (clientX: number): number => clamp((clientX - box.left) / box.width, 0, 1);

  function start(event: PointerEvent, handle: Handle): void {
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    dragged.value = handle;
    isDragging.value = true;
    preview.value = undefined;
    x = event.clientX;
    isDrag = dragFrom(event);
  }

  function grab(event: PointerEvent, handle: Handle): void {
    measure();
    share = shareOf(scale(), range()[handle]);
    start(event, handle);
  }

  function press(event: PointerEvent): void {
    measure();
    share = shareAt(event.clientX);
    const handle = handleAt(scale(), range(), share, tie());
    start(event, handle);
    report(dragHandle(scale(), range(), handle, share));
  }

  function drag(event: PointerEvent): void {
    if (!isDrag(event)) return;
    const { clientX, clientY } = event;
    const distance = Math.abs(clientY - (box.top + box.bottom) / 2);
    isSlow.value = speed() === undefined && distance >= SLOW_DISTANCE;
    share += ((clientX - x) / box.width) * (speed() ?? dragRatio(scale(), box.width, distance));
    x = clientX;
    report(dragHandle(scale(), range(), dragged.value, share));
  }

  function look({ clientX }: PointerEvent): void {
    const place = shareAt(clientX);
    const handle = handleAt(scale(), range(), place, tie());
    const value = dragHandle(scale(), range(), handle, place)[handle];
    const isNew = Object.values(range()).every((current) => Math.abs(current - value) > nearness());
    preview.value = isNew ? { share: place, value } : undefined;
  }

  function letGo(): void {
    isDragging.value = false;
    isSlow.value = false;
  }
  onOtherSubject(letGo);

  return {
    isDragging,
    dragged,
    isSlow,
    preview,
    grab,
    events: {
      onPointerenter: measure,
      onPointerdown: (event: PointerEvent) => void (event.button === 0 && press(event)),
      onPointermove: (event: PointerEvent) => (isDragging.value ? drag(event) : look(event)),
      onPointerleave: () => void (preview.value = undefined),
      onLostpointercapture: letGo,
    },
  };
}
