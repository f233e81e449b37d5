// @vitest-environment happy-dom
import { expect, it, onTestFinished } from 'vitest';
import { createApp, h, nextTick, shallowReactive } from 'vue';
import type { CurvePoint } from '#common/records/profile.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import DeadzoneIndicator from './DeadzoneIndicator.vue';

const line = (...places: number[]): CurvePoint[] => places.map((x) => ({ x, y: x }));

/** Shows a curve on a page that applies the reported changes. */
function show(props: Partial<InstanceType<typeof DeadzoneIndicator>['$props']> = {}) {
  const model = shallowReactive({
    beginDeadzone: 0,
    endDeadzone: 1000,
    beginAntiDeadzone: 0,
    endAntiDeadzone: 1000,
    scale1000: true,
    type: 0,
    curvature: 50,
    points: line(25, 50, 75),
    ...props,
  });
  let reports: unknown[] = [];
  const app = createApp(() =>
    h(DeadzoneIndicator, {
      ...model,
      onBeginPointUpdate(corner) {
        reports.push(corner);
        [model.beginDeadzone, model.beginAntiDeadzone] = [corner.Deadzone, corner.AntiDeadzone];
      },
      onEndPointUpdate: (corner) => reports.push(corner),
      onMidPointsUpdate(points) {
        reports.push(points.map(({ x, y }) => `${x},${y}`).join(' '));
        model.points = points;
      },
    }),
  );
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
  onTestFinished(() => app.unmount());
  const reportsAfter = async (change: () => void) => {
    reports = [];
    change();
    await nextTick();
    return reports;
  };
  return { reportsAfter };
}

it('moves a selected point by the directions, and never past the next point', async () => {
  const { reportsAfter } = show({ type: 3, beginDeadzone: 25, points: line(10, 50, 75) });
  const press = (key: string) => () => void Bus.emit('onGamepadKeyPressDown', { key });
  const navigate = (direction: 'up' | 'right') => () => void Bus.emit('onGamepadNavigation', { direction });
  const points = document.querySelectorAll<SVGElement>('.pointer');
  points[0]!.focus();
  expect(await reportsAfter(navigate('up'))).toEqual([]);
  points[0]!.dispatchEvent(new MouseEvent('click'));
  expect((await reportsAfter(navigate('up')))[0]).toEqual({ Deadzone: 25, AntiDeadzone: 50 });
  expect((await reportsAfter(navigate('right')))[0]).toEqual({ Deadzone: 75, AntiDeadzone: 50 });
  expect((await reportsAfter(navigate('right')))[0]).toEqual({ Deadzone: 90, AntiDeadzone: 50 });
  await reportsAfter(press('Select'));
  expect(await reportsAfter(navigate('up'))).toEqual([]);
  await reportsAfter(press('Cancel'));
  expect(document.activeElement?.className).toContain('curve-indicator');
});

it('drags a point by mouse, which does not select it for the directions', async () => {
  const { reportsAfter } = show({ type: 3 });
  const point = document.querySelectorAll<SVGElement>('.pointer')[2]!;
  point.ownerSVGElement!.getBoundingClientRect = () => new DOMRect(0, 0, 300, 300);
  point.setPointerCapture = () => undefined;
  const at = (type: string, clientX: number) => () =>
    void point.dispatchEvent(new PointerEvent(type, { clientX, clientY: 138 }));
  await reportsAfter(at('pointerdown', 162));
  expect(await reportsAfter(at('pointermove', 164))).toEqual([]);
  expect(await reportsAfter(at('pointermove', 192))).toEqual(['25,25 60,50 75,75']);
  point.focus();
  point.dispatchEvent(new MouseEvent('click', { detail: 1 }));
  expect(await reportsAfter(() => void Bus.emit('onGamepadNavigation', { direction: 'left' }))).toEqual([]);
});

it.each([
  [0, '12.3', { Deadzone: 123, AntiDeadzone: 0 }, '12.3'],
  [0, '12.34', undefined, '0'],
  [0, '90', { Deadzone: 199, AntiDeadzone: 0 }, '19.9'],
  [4, '90', '20,20 59,40 60,60 80,80 99,99', '59'],
  [3, '7.5', undefined, '20'],
  // Nothing was typed, so the point stays where it is, though that is too close to the end.
  [11, undefined, undefined, '99'],
])('commits what is typed into field %i: %s', async (index, text, report, shown) => {
  const { reportsAfter } = show({
    type: 3,
    midPointCount: 5,
    pointFields: true,
    points: line(20, 40, 60, 80, 99),
  });
  const field = document.querySelectorAll('input')[index]!;
  const type = (): void => {
    field.value = text ?? field.value;
    if (text) field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  };
  expect((await reportsAfter(type))[0]).toEqual(report);
  expect(field.value).toBe(shown);
});

it('changes the typed number when the player turns the wheel', async () => {
  const { reportsAfter } = show({ type: 3, pointFields: true });
  const field = document.querySelectorAll('input')[2]!;
  field.focus();
  field.value = '30';
  field.dispatchEvent(new Event('input'));
  const turnUp = () => void field.dispatchEvent(new WheelEvent('wheel', { deltaY: -1 }));
  expect(await reportsAfter(turnUp)).toEqual(['31,25 50,50 75,75']);
});
