import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DriveNeeds } from '#common/store/state.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { updateLedger } from './update-ledger.ts';

/** A and B are alike. */
const kinds: Readonly<Record<string, string>> = { A: 'V6', B: 'V6', C: 'P6S' };
const kindOf = (id: string) => ({ productName: kinds[id]!, versionId: '' });
/** D has come to the place of A. */
const recordOf = (id: string): DeviceRecord =>
  ({
    deviceId: id === 'D' ? 'A' : id,
    deviceName: id,
    device: {},
    mode: 'Wired',
    state: { mac: id },
  }) as DeviceRecord;
const noteOf = (id: string): DriveNeeds => ({
  UdiskProductName: kinds[id]!,
  UDiskVersionId: '',
  Type: '',
  ManualPackagePath: '',
});

const actions: Readonly<Record<string, (id: string) => unknown>> = {
  asked: (id) => updateLedger.ask(id, true),
  sent: (id) => updateLedger.letLeave(updateLedger.asked(id)!, recordOf(id), noteOf(id), false),
  left(id) {
    actions.sent!(id);
    deviceEventEmitter.emit('deviceRemoved', id);
  },
  /** One like it has come as a drive. */
  drive: (id) => updateLedger.beginDrive(kindOf(id)),
  cable(id) {
    const update = updateLedger.asked(id);
    for (const step of ['queued', 'begun'] as const) updateLedger.take(update, step);
  },
  done: () => updateLedger.end(true),
  failed: () => updateLedger.end(false),
  cleared: () => updateLedger.renew(),
  back: (id) => deviceEventEmitter.emit('deviceLoaded', recordOf(id)),
  refused: (id) => updateLedger.refuse(id, undefined, true),
  seconds: (count) => vi.advanceTimersByTime(Number(count) * 1000),
};
const shown = (): string =>
  ['A', 'B', 'C']
    .map((id) => appStore.getters.getDeviceUpdates.find(({ deviceId }) => deviceId === id)?.stage ?? '-')
    .join(' ');

vi.useFakeTimers();
beforeEach(() => {
  updateLedger.end(false);
  // Whatever waits comes to its end.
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
  // A slow system has made a drive of it all the same.
  ['A asked, A left, 10 seconds, A drive', 'running - -'],
  ['A asked, A left, A back', 'failed - -'],
  ['A asked, A refused', '- - -'],
  // Another one has its turn.
  ['A asked, A left, C drive, 60 seconds, done', 'awaited - -'],
  ['C drive, A asked, A left, 60 seconds', 'awaited - -'],
  ['A asked, A left, C drive, 60 seconds, done, cleared, 10 seconds', 'failed - -'],
  ['A asked, C asked, C left, C drive, failed', 'awaited - failed'],
  ['C asked, C cable, C asked', '- - running'],
  // Nobody knows which of two alike it is.
  ['A asked, B asked, A left, B left, A drive, done', 'awaited awaited -'],
  ['A asked, B asked, A left, B left, A drive, done, B back', 'awaited done -'],
  ['A asked, B asked, A left, B left, A drive, done, cleared, 10 seconds, B back', 'failed done -'],
  ['A asked, B asked, A left, B left, A drive, done, B back, A drive, failed', 'failed done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, done', 'done done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, B back', 'running done -'],
  ['A asked, B asked, A left, B left, A drive, done, A drive, B back, done', 'done done -'],
  ['A asked, B asked, A left, B left, A drive, failed, A drive, done, A back', 'done awaited -'],
  ['A asked, A left, A drive, B asked, B left, done, B drive', 'done running -'],
  // Nobody has told yet that it has left.
  ['A asked, A sent, A drive, done', 'done - -'],
  ['A asked, B asked, A left, B sent, A drive, done', 'done awaited -'],
  // It is back before its script has told the end.
  ['A asked, B asked, A left, B left, A drive, B back, done', 'awaited done -'],
  // Another one was plugged in where it was.
  ['A asked, A left, D back', 'failed - -'],
  ['A asked, A left, D back, A drive, done, A back', 'failed - -'],
])('%s', (steps, expected) => {
  for (const step of steps.split(', ')) {
    const [subject, action] = step.split(' ') as [string, string?];
    actions[action ?? subject]!(subject);
  }
  expect(shown()).toBe(expected);
});

it('has the page show over everything what no player waits for', () => {
  updateLedger.ask('A', false);
  updateLedger.ask('B', true);
  for (const id of ['A', 'B']) actions.left!(id);
  for (const [id, isFollowed] of [
    ['A', true],
    ['C', false],
  ] as const) {
    actions.drive!(id);
    expect(updateLedger.isFollowed).toBe(isFollowed);
    updateLedger.end(false);
  }
});
