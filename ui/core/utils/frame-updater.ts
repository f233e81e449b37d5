interface FrameUpdater<Value> {
  schedule(value: Value): void;
  cancel(): void;
  /** Without waiting for the frame. */
  flush(): void;
}

/** One request for a frame serves all who want something in it. */
const due = new Set<() => void>();

function runDue(): void {
  const now = [...due];
  due.clear();
  for (const run of now) run();
}

/** Passes on the newest value once a frame, however many there are. */
export function rafUpdater<Value>(update: (value: Value) => void): FrameUpdater<Value> {
  let newest: Value;
  const run = (): void => update(newest);
  return {
    schedule(value) {
      newest = value;
      if (!due.size) requestAnimationFrame(runDue);
      due.add(run);
    },
    cancel: () => void due.delete(run),
    flush: () => void (due.delete(run) && run()),
  };
}

/** When what has just changed came on the screen: a busy page takes its time, and a hidden one shows nothing. */
export function timeOfShowing(): { at: number } {
  const time = { at: Infinity };
  requestAnimationFrame(() => setTimeout(() => (time.at = performance.now())));
  return time;
}
