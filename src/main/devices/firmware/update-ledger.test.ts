import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DriveNeeds } from '#common/store/state.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { updateLedger } from './update-ledger.ts';

/** The drives that the controllers A, B and C become. A and B have the same kind. */
const kinds: Readonly<Record<string, string>> = { A: 'V6', B: 'V6', C: 'P6S' };
const kindOf = (id: string) => ({ productName: kinds[id]!, versionId: '' });
/** Controller D has the device id that A had before. */
const recordOf = (id: string): DeviceRecord =>
  ({
    deviceId: id === 'D' ? 'A' : id,
    deviceName: id,
    device: {},
    mode: 'Wired',
    state: { mac: id },
  }) as DeviceRecord;
const needsOf = (id: string): DriveNeeds => ({
  UdiskProductName: kinds[id]!,
  UDiskVersionId: '',
  Type: '',
  ManualPackagePath: '',
});

const actions: Readonly<Record<string, (id: string) => unknown>> = {
  asked: (id) => updateLedger.request(id, { isInDialog: true }),
  sent(id) {
    const update = updateLedger.findRequested(id)!;
    return updateLedger.claimNextDrive(update, recordOf(id), needsOf(id), false);
  },
  left(id) {
    actions.sent!(id);
    deviceEventEmitter.emit('deviceRemoved', id);
  },
  /** A drive of this controller's kind is being flashed. */
  drive: (id) => updateLedger.startUpdatesOfKind(kindOf(id)),
  /** The controller is being flashed by cable, without becoming a drive. */
  cable(id) {
    const update = updateLedger.findRequested(id);
    for (const event of ['queued', 'started'] as const) updateLedger.advance(update, event);
  },
  done: () => updateLedger.finishRunning(true),
  failed: () => updateLedger.finishRunning(false),
  cleared: () => updateLedger.restartTimeouts(),
  back: (id) => deviceEventEmitter.emit('deviceLoaded', recordOf(id)),
  refused: (id) => updateLedger.cancel(id),
  seconds: (count) => vi.advanceTimersByTime(Number(count) * 1000),
};
/** The stages that the page shows for A, B and C. */
const shownStages = (): string =>
  ['A', 'B', 'C']
    .map((id) => appStore.getters.getDeviceUpdates.find(({ deviceId }) => deviceId === id)?.stage ?? '-')
    .join(' ');

vi.useFakeTimers();
beforeEach(() => {
  updateLedger.finishRunning(false);
  // All updates that still wait time out.
  vi.runAllTimers();
  for (const deviceId of Object.keys(kinds)) {
    appStore.dispatch('setDevice', recordOf(deviceId));
    actions.back!(deviceId);
    appStore.dispatch('removeDeviceUpdate', deviceId);
  }
});
afterAll(() => void vi.useRealTimers());

it.each([
  ['A asked, A left, A drive', 'running - -'],
  ['A asked, A left, A drive, done, A back', 'done - -'],
  ['A asked, A left, 9 seconds', 'awaited - -'],
  ['A asked, A left, 10 seconds', 'failed - -'],
  // On a slow system, the drive shows up after the timeout.
  ['A asked, A left, 10 seconds, A drive', 'running - -'],
  ['A asked, A left, A back', 'failed - -'],
  ['A asked, A refused', '- - -'],
  // While another controller is being flashed, the timeout doesn't count.
  ['A asked, A left, C drive, 60 seconds, done', 'awaited - -'],
  ['C drive, A asked, A left, 60 seconds', 'awaited - -'],
  ['A asked, A left, C drive, 60 seconds, done, cleared, 10 seconds', 'failed - -'],
  ['A asked, C asked, C left, C drive, failed', 'awaited - failed'],
  ['C asked, C cable, C asked', '- - running'],
  // Two controllers with the same drive kind can't be told apart while they are drives.
  ['A asked, B asked, A left, B left, A drive, done', 'awaited awaited -'],
  ['A asked, B asked, A left, B left, A drive, done, B back', 'awaited done -'],
  ['A asked, B asked, A left, B left, A drive, done, cleared, 10 seconds, B back', 'failed done -'],
  ['A asked, B asked, A left, B left, A drive, done, B back, A drive, failed', 'failed done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, done', 'done done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, B back', 'running done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, B back, done', 'done done -'],
  ['A asked, B asked, A left, B left, A drive, failed, A drive, done, A back', 'done awaited -'],
  ['A asked, A left, A drive, B asked, B left, done, B drive', 'done running -'],
  // The system has not reported yet that the controller has disconnected.
  ['A asked, A sent, A drive, done', 'done - -'],
  ['A asked, B asked, A left, B sent, A drive, done', 'done awaited -'],
  // The controller reconnects before its script has reported the end.
  ['A asked, B asked, A left, B left, A drive, B back, done', 'awaited done -'],
  // Another controller was plugged in where it had been.
  ['A asked, A left, D back', 'failed - -'],
  ['A asked, A left, D back, A drive, done, A back', 'failed - -'],
])('%s', (steps, expected) => {
  for (const step of steps.split(', ')) {
    // Such as "A asked" or "10 seconds". "done" and the like have no subject.
    const [subject, action = subject] = step.split(' ') as [string, string?];
    actions[action]!(subject);
  }
  expect(shownStages()).toBe(expected);
});

it('knows which updates are shown in the dialog that requested them', () => {
  updateLedger.request('A', { isInDialog: false });
  updateLedger.request('B', { isInDialog: true });
  for (const id of ['A', 'B']) actions.left!(id);
  for (const [id, isShownInDialog] of [
    ['A', true],
    ['C', false],
  ] as const) {
    actions.drive!(id);
    expect(updateLedger.isShownInDialog).toBe(isShownInDialog);
    updateLedger.finishRunning(false);
  }
});
