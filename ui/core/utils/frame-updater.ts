interface FrameUpdater<Value> {
  schedule(value: Value): void;
  cancel(): void;
  /** Runs a scheduled update now instead of in the next frame. */
  flush(): void;
}

/** The updates of all updaters for the next frame. */
const scheduledUpdates = new Set<() => void>();

function runScheduledUpdates(): void {
  const updates = [...scheduledUpdates];
  scheduledUpdates.clear();
  for (const run of updates) run();
}

/** Calls `update` at most once a frame, with the newest of the scheduled values. */
export function rafUpdater<Value>(update: (value: Value) => void): FrameUpdater<Value> {
  let newestValue: Value;
  const runUpdate = (): void => update(newestValue);
  return {
    schedule(value) {
      newestValue = value;
      // The first update requests the frame for all of them. After `cancel`, a second request does no harm.
      if (scheduledUpdates.size === 0) requestAnimationFrame(runScheduledUpdates);
      scheduledUpdates.add(runUpdate);
    },
    cancel: () => void scheduledUpdates.delete(runUpdate),
    flush() {
      const wasScheduled = scheduledUpdates.delete(runUpdate);
      if (wasScheduled) runUpdate();
    },
  };
}

/** In the result, `at` becomes the time when the page's latest changes are painted. Until then, it is infinite. */
export function trackPaint(): { at: number } {
  const painted = { at: Infinity };
  // Frame callbacks run just before the page is painted, and the timer right after that.
  requestAnimationFrame(() => setTimeout(() => (painted.at = performance.now())));
  return painted;
}
