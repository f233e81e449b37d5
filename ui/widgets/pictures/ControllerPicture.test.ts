// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createApp, effectScope, h, nextTick, reactive, ref, type App, type Ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import type { LightColourReport, Rgb } from '#common/records/reports.ts';
import { defaultState, type AppState } from '#common/store/state.ts';
import { connectStore } from '#ui/core/store/store.ts';
import ControllerPicture from './ControllerPicture.vue';
import type { ColoursByZone } from './light-zones.ts';
import { previewColours } from './light-preview.ts';

const { bridge, listeners } = vi.hoisted(() => {
  const listeners = new Set<(report: unknown) => void>();
  const on = (name: string, listener: (payload: unknown) => void): (() => void) => {
    if (name === 'LedColoursNotice') listeners.add(listener);
    return () => listeners.delete(listener);
  };
  return { listeners, bridge: { on, ask: vi.fn() } };
});
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

/** The lights of each picture, as they were last drawn. */
const drawn: { frame: Readonly<Ref<Element | null>>; colours: ColoursByZone }[] = [];
vi.mock('./light-canvas.ts', () => ({
  useLightCanvas(_: string, frame: Ref<Element | null>) {
    const lights = { frame, colours: {} };
    drawn.push(lights);
    return (colours: ColoursByZone) => void (lights.colours = colours);
  },
}));

const device = (AssetsFolder: string, more: object = {}): DeviceRecord =>
  ({
    deviceId: AssetsFolder,
    AssetsFolder,
    productType: AssetsFolder.split('/')[0],
    ...more,
  }) as DeviceRecord;

async function loadState(state: Partial<AppState>): Promise<void> {
  bridge.ask.mockResolvedValueOnce({ AppModel: { ...defaultState().AppModel, ...state } });
  await connectStore();
}

const nextFrame = async (): Promise<void> => {
  vi.advanceTimersToNextFrame();
  await nextTick();
};
const report = (colours: LightColourReport): void => listeners.forEach((listener) => listener(colours));
const grey = (value: number): Rgb => ({ R: value, G: value, B: value });

const apps = new Set<App>();
function show(props: object) {
  const app = createApp(() => h(ControllerPicture, { ...props } as never));
  const root = document.createElement('div');
  app.mount(root);
  apps.add(app);
  return {
    close: () => apps.delete(app) && app.unmount(),
    /** The address of the controller's picture. While a new picture replaces an old one, it's that of the new one. */
    cover: () => Array.from(root.querySelectorAll('image')).at(-1)?.getAttribute('href'),
    colour: (zone: string) =>
      drawn.filter(({ frame }) => root.contains(frame.value)).at(-1)?.colours[zone]?.light,
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  apps.forEach((app) => app.unmount());
  apps.clear();
  vi.useRealTimers();
});

it('shows the newest colours of its own device from the next frame on', async () => {
  await loadState({ Devices: [device('V6/White'), device('H5ProCE/Gold')], CurrentDeviceId: 'V6/White' });
  const current = show({ model: 'V6' });
  const other = show({ model: 'H5ProCE', deviceId: 'H5ProCE/Gold' });
  const none = show({ model: 'V6', checkDeviceId: true });

  for (const value of [10, 20, 255]) report({ deviceId: 'V6/White', rgbUpperRight: grey(value) });
  expect(current.colour('rgbUpperRight')).toBe('rgba(242, 242, 242, 0.949)');
  await nextFrame();
  expect(current.colour('rgbUpperRight')).toBe('rgba(255, 255, 255, 1)');
  expect(other.colour('rgbUpperRight')).toBe('rgb(242, 242, 242)');
  expect(none.colour('rgbUpperRight')).toBe('rgba(242, 242, 242, 0.949)');

  report({ deviceId: 'V6/White', rgbUpperRight: grey(1) });
  current.close();
  report({ deviceId: 'H5ProCE/Gold', rgbUpperRight: grey(0) });
  await nextFrame();
  expect(other.colour('rgbUpperRight')).toBe('rgb(0, 0, 0)');
});

it('shows an edition until the picture of the next one has loaded, which starts with its own colours', async () => {
  let load = (): void => {};
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(new Promise((resolve) => (load = resolve)));
  await loadState({ Devices: [device('H5ProCE/Gold'), device('H5ProCE/Yora')] });
  const props = reactive({ model: 'H5ProCE', deviceId: 'H5ProCE/Gold' });
  const { colour, cover } = show(props);
  report({ deviceId: 'H5ProCE/Gold', rgbUpperLeft: grey(7) });
  await nextFrame();

  props.deviceId = 'H5ProCE/Yora';
  await nextTick();
  expect(cover()).toBe('static/devices/H5ProCE/Gold/Cover.svg');
  expect(colour('rgbUpperLeft')).toBe('rgb(7, 7, 7)');

  load();
  await expect.poll(() => cover()).toBe('static/devices/H5ProCE/Yora/Cover.svg');
  expect(colour('rgbUpperLeft')).toBe('rgb(242, 242, 242)');
});

it.each([
  ['the device asked for', { deviceId: 'H5ProCE/Yora' }, 'H5ProCE/Yora'],
  ['the current device', {}, 'H5ProCE/Gold'],
  ['the edition seen last, without a device', { checkDeviceId: true }, 'H5ProCE/Pixaro'],
  ['its own model, whatever is current', { model: 'Z9CE' }, 'Z9CE/Default'],
])('draws %s', async (_, props, folder) => {
  await loadState({
    Devices: [device('H5ProCE/Gold'), device('H5ProCE/Yora')],
    CurrentDeviceId: 'H5ProCE/Gold',
    connectedProductAssetsFolders: { H5ProCE: 'H5ProCE/Pixaro' },
  });
  expect(show({ model: 'H5ProCE', ...props }).cover()).toBe(`static/devices/${folder}/Cover.svg`);
});

const homeColour = (s: number, v: number) => ({
  profile1: { Light: { color: { home: { h: 0, s, v } } } },
});

it.each([
  ['Z9CE/Default', {}, 'Home', grey(128), 'rgba(128, 128, 128, 0.502)'],
  ['Z9CE/Default', {}, 'Panel3', grey(0), 'rgba(0, 0, 0, 0)'],
  ['W4_8K/Black', {}, 'rgbHome', grey(0), 'rgb(0, 0, 0)'],
  ['W4_8K/Black', {}, 'rgbLowerLeft', { R: 128, G: 0, B: 0 }, /^hsl\(0 100% 36\.487/],
  ['Z8M2/White', homeColour(0, 0), 'home', undefined, 'rgb(8, 7, 7)'],
  ['Z8M2/White', {}, 'home', undefined, 'rgb(255, 0, 0)'],
  ['Z9CE/Default', { currentProfileIndex: 4 }, 'innerLamps', undefined, 'rgba(255, 255, 255, 1)'],
  ['Z9CE/Default', { currentProfileIndex: 4 }, 'middleLamp', undefined, 'rgba(0, 0, 0, 0)'],
  ['V7/White', { currentProfileIndex: 3 }, 'slot2', undefined, 'rgba(255, 255, 255, 1)'],
  ['V7/White', { currentProfileIndex: 'Shift' }, 'slot1', undefined, 'rgba(0, 0, 0, 0)'],
])('lights %s %j: %s', async (deviceId, more, zone, reported, shown) => {
  await loadState({ Devices: [device(deviceId, more)], CurrentDeviceId: deviceId });
  const { colour } = show({ model: deviceId.split('/')[0] });
  report({ deviceId, [zone]: reported });
  await nextFrame();
  expect(colour(zone)).toMatch(shown);
});

it('shows colours at once while they are set on the current device, and later its own again', async () => {
  const [own, other] = [device('Z8M2/White', homeColour(0, 50)), device('Z8M2/White', { deviceId: 'other' })];
  await loadState({ Devices: [own, other], CurrentDeviceId: own.deviceId });
  const pictures = [show({ model: 'Z8M2' }), show({ model: 'Z8M2', deviceId: 'other' })];
  const colours = () => pictures.map(({ colour }) => colour('home'));
  const before = colours();
  const value = ref(0);
  const view = effectScope();
  view.run(() => previewColours(() => ({ home: grey(value.value) })));
  expect(colours()).toEqual(before);

  for (const next of [1, 2]) {
    value.value = next;
    await nextTick();
    expect(colours()).toEqual([`rgb(${next}, ${next}, ${next})`, before[1]]);
    vi.advanceTimersByTime(699);
  }
  vi.advanceTimersByTime(1);
  await nextTick();
  expect(colours()).toEqual(before);
  view.stop();
});
