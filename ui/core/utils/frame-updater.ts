interface FrameUpdater<Value> {
  schedule(value: Value): void;
  cancel(): void;
}

/** Passes on the newest value once a frame, however many there are. */
export function rafUpdater<Value>(update: (value: Value) => void): FrameUpdater<Value> {
  let newest: Value;
  let frame = 0;
  const run = (): void => {
    frame = 0;
    update(newest);
  };
  return {
    schedule(value) {
      newest = value;
      frame ||= requestAnimationFrame(run);
    },
    cancel() {
      cancelAnimationFrame(frame);
      frame = 0;
    },
  };
}
