import { describe, expect, it } from 'vitest';
import { ask, readImage, openController, plugInAndOpen, passTime, useFakeClock } from './bench.fixture.ts';
import { controllers, forgetControllers, plugIn, unplug } from './index.ts';
import { devicesAsync, HIDAsync } from './node-hid.ts';
import { controllerById, serializeControllers, restoreControllers, usbEvents } from './ports.ts';

useFakeClock();

describe('report protocol', () => {
  it.each([
    { asked: [4, 1, 2, 126, 42], answer: () => [5, 1, 2, 126, 42, ...readImage('1').subarray(638)] },
    { asked: [4, 32, 2, 68, 55], answer: () => [5, 32, 2, 68, 55, ...readImage('Light').subarray(580)] },
    { asked: [16, 5, 0, 0, 5, 0, 0], answer: () => [17, 5, 0, 0, 5, ...Buffer.from('Shift')] },
    { asked: [4, 1, 2, 127, 42], answer: () => undefined },
    { asked: [4, 6, 0, 0, 58], answer: () => undefined },
    { asked: [9], answer: () => [10, 0, 0, ...Buffer.from('123\0\0\0\0\0' + '121')] },
    { asked: [11], answer: () => [12, 1] },
    { asked: [7, 5], answer: () => [6, 0] },
    { asked: [242, 1], answer: () => [242, 1] },
  ])('answers $asked', async ({ asked, answer }) => {
    const { send } = await plugInAndOpen('V6', 'Wireless');
    const expected = answer();
    expect((await send(15, ...asked))?.slice(1, 1 + (expected?.length ?? 0))).toEqual(expected);
  });

  it('sends only the required replies if the controller is plain', async () => {
    const { path } = plugIn({ model: 'H5ProCE', isPlain: true });
    await passTime(100);
    const { send } = await openController(path);
    const codes: Record<number, number | undefined> = {};
    for (const command of [3, 4, 7, 9, 11, 13, 16, 22, 32, 226, 242, 253, 254])
      codes[command] = (await send(15, command, 1, 0, 0, 1))?.[1];
    expect(codes).toEqual({ 3: 3, 4: 5, 7: 7, 9: 10, 11: 12, 16: 17, 226: 227 });
    expect(await send(15, 11)).toMatchObject({ 2: 0 });
  });

  it('keeps what was written while it is unplugged', async () => {
    const { entry, send } = await plugInAndOpen();
    const before = readImage('2');
    expect(await send(15, 3, 2, 0, 100, 2, 7, 9, 5)).toMatchObject({ 1: 6, 2: 0 });
    before.set([7, 9], 100);
    unplug(entry.id);
    expect(plugIn({ model: 'V6' })).toEqual(entry);
    expect(readImage('2')).toEqual(before);
  });

  it('reports what the player changes on the controller', async () => {
    const { send, replies } = await plugInAndOpen();
    ask('POST /controllers/ID/change', { slot: 3, offset: 300, bytes: 'ff00' });
    expect([...replies[0]!.subarray(1, 7)]).toEqual([15, 3, 1, 44, 0, 2]);
    expect(readImage('3').readUInt16BE(300)).toBe(0xff00);
    ask('POST /controllers/ID/change', { slot: 2 });
    expect([...replies[1]!.subarray(1, 3)]).toEqual([15, 48]);
    expect(await send(15, 11)).toMatchObject({ 2: 2 });
    expect(() => ask('POST /controllers/ID/change', { slot: 1, offset: 679, bytes: '0102' })).toThrow('680');
  });
});

it('simulates the requested faults', async () => {
  const { entry, send, replies } = await plugInAndOpen();
  const answers = async (faults: object, count = 1): Promise<number[]> => {
    ask('POST /controllers/ID/faults', { ...faults });
    const received = [];
    for (let sent = 0; sent < count; sent++) {
      await send(15, 7, 1);
      received.push(replies.length);
    }
    return received;
  };
  expect(await answers({ dropReplies: 2 }, 4)).toEqual([0, 0, 1, 1]);
  expect(await answers({ dropReplies: 0.5 }, 4)).toEqual([1, 0, 1, 0]);
  expect(await answers({ duplicateReplies: true })).toEqual([2]);
  expect(await answers({ delayMs: 50 })).toEqual([0]);
  await passTime(50);
  expect(replies).toHaveLength(1);
  ask('POST /controllers/ID/faults', { busyReplies: 1 });
  expect([await send(15, 7, 1), await send(15, 7, 1)]).toMatchObject([{ 2: 1 }, { 2: 0 }]);
  ask('POST /controllers/ID/faults', { failOpen: true });
  const opening = expect(HIDAsync.open(entry.path)).rejects.toThrow('cannot open');
  await passTime(1);
  await opening;
});

it('neither receives nor sends anything while it is asleep, until its controls are used', async () => {
  const { entry, inputReports, replies, send } = await plugInAndOpen('V6', 'Wireless');
  ask('POST /controllers/ID/sleep');
  inputReports.length = 0;
  const before = readImage('2');
  ask('POST /controllers/ID/change', { slot: 2, offset: 100, bytes: '0709' });
  before.set([7, 9], 100);
  expect(await send(15, 3, 2, 0, 0, 1, 99)).toBeUndefined();
  expect([inputReports, replies, readImage('2')]).toEqual([[], [], before]);
  ask('POST /controllers/ID/input');
  expect(inputReports).toHaveLength(1);
  expect(await send(15, 4, 2, 0, 100, 2)).toMatchObject({ 1: 5, 6: 7, 7: 9 });

  ask('POST /controllers/ID/sleep');
  unplug(entry.id);
  const { path } = plugIn({ model: 'V6' });
  await passTime(100);
  expect(await (await openController(path)).send(15, 11)).toBeDefined();
});

it('continues in another process what it was doing', async () => {
  const { entry, send } = await plugInAndOpen('V6', 'Wireless');
  await send(15, 3, 2, 0, 100, 2, 7, 9);
  await send(15, 7, 2);
  await send(15, 22, 2, 1);
  await send(15, 13, 0, 2);
  await send(15, 32, 0x66, 0x55, 9, 9);
  const { goingOn, memory } = controllerById(entry.id)!;
  expect(goingOn).toEqual(['vibration', 'recording', 'preview']);
  const p6s = plugIn({ model: 'P6S' });
  const picture = Uint8Array.of(1, 2, 3);
  controllerById(p6s.id)!.nativeMemory!.records.set('Wallpaper', picture);
  const packed = serializeControllers();
  forgetControllers();
  restoreControllers(packed);
  expect(controllers()).toEqual([entry, p6s]);
  expect(controllerById(p6s.id)!.memory.get('Wallpaper')).toEqual(picture);
  expect(controllerById(entry.id)).toMatchObject({ goingOn, memory, openSlot: 2 });
});

describe('plugging', () => {
  it('adds the USB device before its HID interfaces, and removes them together', async () => {
    const events: string[] = [];
    for (const name of ['connect', 'disconnect']) usbEvents.on(name, () => events.push(name));
    const present = async (): Promise<unknown[]> => {
      const listing = devicesAsync();
      await passTime(1);
      return listing;
    };
    const { id, path } = plugIn({ model: 'Z9Lite' });
    expect(await present()).toEqual([]);
    expect(events).toEqual(['connect']);
    await passTime(100);
    expect(await present()).toContainEqual(
      expect.objectContaining({ path, usagePage: 0xfff0, productId: 0x1093, release: 0x193 }),
    );
    unplug(id);
    expect(await present()).toEqual([]);
    expect(events).toEqual(['connect', 'disconnect']);
    usbEvents.removeAllListeners();
  });

  it('fails pending writes to an unplugged controller, and reports that only on its own handles', async () => {
    const [first, second] = [await plugInAndOpen(), await plugInAndOpen()];
    expect(first.entry.path.split('&')[4]).not.toBe(second.entry.path.split('&')[4]);
    const before = readImage('1');
    const writing = expect(first.handle.write([15, 3, 1, 0, 0, 1, 0])).rejects.toThrow('Cannot write');
    unplug(first.entry.id);
    await passTime(10);
    await writing;
    expect([first.errors.length, second.errors.length]).toEqual([1, 0]);
    expect(await second.send(15, 11)).toBeDefined();
    unplug(second.entry.id);
    plugIn({ model: 'V6' });
    expect(readImage('1')).toEqual(before);
  });

  it('reconnects all controllers at the same ports when the computer has slept', async () => {
    const [first, second] = [await plugInAndOpen(), await plugInAndOpen('W4_8K', 'Wireless')];
    unplug(first.entry.id);
    await passTime(1);
    const events: string[] = [];
    for (const name of ['connect', 'disconnect']) usbEvents.on(name, () => events.push(name));
    ask('POST /sleep');
    const back = openController(second.entry.path);
    await passTime(10);
    expect(await (await back).send(15, 11)).toMatchObject({ 1: 12 });
    expect([controllers(), second.errors.length]).toEqual([[second.entry], 1]);
    expect(events).toEqual(['disconnect', 'connect']);
    usbEvents.removeAllListeners();
  });

  it('disconnects when it is told to take firmware', async () => {
    const { send, errors } = await plugInAndOpen();
    await send(15, 23, 0x55, 0x88);
    expect(controllers()).toEqual([]);
    expect(errors).toHaveLength(1);
  });
});

describe('live input', () => {
  it('arrives at the requested rate while the device is being read', async () => {
    const { handle, inputReports } = await plugInAndOpen();
    await passTime(1000);
    expect(Math.abs(inputReports.length - 1000)).toBeLessThan(5);
    void handle.close();
    await passTime(10);
    const { length } = inputReports;
    await passTime(100);
    expect(inputReports).toHaveLength(length);
  });

  it('contains the controls, and the current colours of the lights', async () => {
    const { inputReports, send } = await plugInAndOpen();
    const now = async (): Promise<Buffer> => {
      await passTime(50);
      return inputReports.at(-1)!;
    };
    const before = await now();
    const copy = Buffer.from(before);
    ask('POST /controllers/ID/input', { press: ['CRO', 'Up', 'Right', 'FL1', 'L2'], ls: { x: -1, y: 0.5 } });
    expect(await now()).toMatchObject({ 1: 0, 2: 192, 5: 0x21, 6: 4, 8: 255, 60: 8 });
    ask('POST /controllers/ID/input', { release: ['CRO', 'Up', 'L2'] });
    expect(await now()).toMatchObject({ 5: 2, 6: 0, 8: 0, 60: 8 });
    expect(() => ask('POST /controllers/ID/input', { press: ['A'] })).toThrow('CRO');
    expect(before).toEqual(copy);

    const lights = async (): Promise<number[]> => [...(await now()).subarray(38, 53)];
    expect(await lights()).not.toEqual(await lights());
    await send(15, 13, 0, 2);
    expect(await lights()).toEqual(await lights());
    expect((await lights()).slice(0, 3)).toEqual([...readImage('Light').subarray(5 + 15 + 9, 5 + 15 + 12)]);
    await send(15, 3, 32, 0, 4, 1, 0);
    expect(await lights()).toEqual(Array(15).fill(0));
  });
});
