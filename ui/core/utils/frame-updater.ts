interface FrameUpdater<Value> {
  schedule(value: Value): void;
  cancel(): void;
  /** Runs a scheduled update now instead of in the next frame. */
  flush(): void;
}

/** The updates that run in the next frame. All updaters share one request for it. */
const scheduledUpdates = new Set<() => void>();

function runScheduledUpdates(): void {
  const updates = [...scheduledUpdates];
  scheduledUpdates.clear();
  for (const run of updates) run();
}

/** Calls `update` at most once a frame, with the newest of the scheduled values. */
export function rafUpdater<Value>(update: (value: Value) => void): FrameUpdater<Value> {
  let newestValue: Value;
  const run = (): void => update(newestValue);
  return {
    schedule(value) {
      newestValue = value;
      if (!scheduledUpdates.size) requestAnimationFrame(runScheduledUpdates);
      scheduledUpdates.add(run);
    },
    cancel: () => void scheduledUpdates.delete(run),
    flush: () => void (scheduledUpdates.delete(run) && run()),
  };
}

/**
 * Returns a record whose `at` becomes the time at which the page's latest changes are painted. It is infinite until
 * then, which can take long on a busy page.
 */
export function trackPaint(): { at: number } {
  const painted = { at: Infinity };
  requestAnimationFrame(() => setTimeout(() => (painted.at = performance.now())));
  return painted;
}
