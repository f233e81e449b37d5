import { expect, it } from 'vitest';
import { modelFacts, type ModelName, type ResponseScale } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { hasPage } from '#ui/core/tables/pages.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

/** The settings of a stick or trigger whose deadzone begins at 4 %, in the units in which the model stores them. */
const responseOf = ({ stepsPerPercent, curvePointCount }: ResponseScale) => ({
  deadzone: {
    beginDeadzone: 4 * stepsPerPercent,
    endDeadzone: 100 * stepsPerPercent,
    beginAntiDeadzone: 0,
    endAntiDeadzone: 100 * stepsPerPercent,
  },
  curve: {
    type: 1,
    curvature: 100,
    points: Array.from({ length: curvePointCount }, () => ({ x: 50, y: 50 })),
  },
});

/** The record of a device with these settings. It needs no simulated controller. */
function createDevice(model: ModelName, edition: string): DeviceRecord {
  const trigger = { ...responseOf(modelFacts[model].triggers), hairTrigger: { enabled: true, mode: 2 } };
  const stick = responseOf(modelFacts[model].sticks);
  const gyro = { ...stick, advanceMap: { outputType: 1 } };
  const profile1 = {
    KeyProfiles: { L2: trigger, R2: trigger },
    Sticks: { Left: stick, Right: stick },
    Motion: { ...gyro, Aim: gyro, Tilt: gyro },
  };
  const device = { deviceId: model, productType: model, AssetsFolder: `${model}/${edition}` };
  return { ...device, currentProfileIndex: 1, profile1 } as unknown as DeviceRecord;
}

/** Titles of settings. Those with a star have an explanation beside them. */
const [explained, plain] = ['Deadzone*, Anti-Deadzone*', 'Deadzone, Anti-Deadzone'];
const [triggers, sticks] = ['Curve Adjustment, Hair Trigger Mode', 'Curve Adjustment, Stick Trajectory'];
const motion = `${explained}, Curve Adjustment, X/Y Sensitivity Scale*`;

/**
 * What the pages of each model must show: how the 4 % are written, the titles of all settings, and "…" if there are
 * advanced settings.
 */
const rows: [ModelName, edition: string, triggers: string, sticks: string, motion?: string][] = [
  [
    'Solvanta',
    'Black',
    `4: Deadzone*, Anti-Deadzone, ${triggers}`,
    `4: ${plain}, ${sticks} …`,
    `4: ${motion}`,
  ],
  ['V7', 'White', `4: ${explained}, ${triggers}`, `4.0: ${explained}, ${sticks} …`, `50: ${motion}`],
  ['Z9Pro', 'Black', `4: ${explained}, ${triggers}`, `4: ${explained}, ${sticks} …`, `4: ${motion}`],
  [
    'Z8MPro',
    'Black',
    `4: ${explained}, ${triggers}, Trigger Travel Switch`,
    `4: ${explained}, ${sticks} …`,
    `4: ${motion}`,
  ],
  ['Z8M2', 'White', '4: Deadzone*, Hair Trigger Mode', `4: ${explained}, ${sticks}`],
  ['P6S', 'White', `4: ${explained}, ${triggers}`, `4.0: ${explained}, ${sticks} …`, `50: ${motion}`],
  [
    'Z9XS',
    'White',
    `4: ${plain}, ${triggers}`,
    `4: ${plain}, ${sticks}`,
    `50: ${plain}, Curve Adjustment, X/Y Sensitivity Scale`,
  ],
];

/** Makes the page open this device. */
const selectDevice = ({ window }: Program, device: DeviceRecord): Promise<void> =>
  window.evaluate(async (payload) => {
    const { ask } = globalThis.window.velkora;
    await ask('StoreDispatchPromiseRequest', { action: 'setDevice', payload });
    await ask('StoreDispatchPromiseRequest', { action: 'setCurrentDeviceId', payload: payload.deviceId });
  }, device);

it('shows the right settings and values on the pages of each model, in whatever units that stores them', async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  const describePage = async (path: string, control: string): Promise<string> => {
    await window.evaluate((hash) => void (location.hash = hash), path);
    await window.getByRole('tab', { name: control }).or(window.getByText(control)).first().waitFor();
    const value = await window.getByRole('slider').first().getAttribute('aria-valuetext');
    const titles = await window
      .locator('.panel h3')
      .evaluateAll((elements) =>
        elements.map((title) => title.textContent + (title.nextElementSibling ? '*' : '')),
      );
    const advancedCount = await window.getByRole('button', { name: 'Advanced Settings' }).count();
    return `${value}: ${titles.join(', ')}${advancedCount ? ' …' : ''}`;
  };
  for (const [model, edition, ...expected] of rows) {
    await selectDevice(program, createDevice(model, edition));
    const page = `#/${model}/profileInfo`;
    const seen = [
      await describePage(`${page}/triggers`, 'Left Trigger'),
      await describePage(`${page}/sticks`, 'Left Stick'),
      ...(hasPage(model, 'motion') ? [await describePage(`${page}/motion`, 'Activate Method')] : []),
    ];
    expect.soft([model, ...seen]).toEqual([model, ...expected]);
  }
});

it("shows the right settings when the player goes from one model's page straight to another's", async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  const travelSwitch = window.getByRole('heading', { name: 'Trigger Travel Switch' });
  for (const [model, count] of [
    ['Z9Pro', 0],
    ['Z8MPro', 1],
    ['Z9Pro', 0],
  ] as const) {
    await selectDevice(program, createDevice(model, 'Black'));
    await window.evaluate((hash) => void (location.hash = hash), `#/${model}/profileInfo/triggers`);
    await window.getByRole('tab', { name: 'Left Trigger' }).waitFor();
    await expect.poll(() => travelSwitch.count()).toBe(count);
  }
});

it('shows hair triggers in the button test, except on models that don’t show them for unmapped keys', async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  for (const [model, edition, count] of [
    ['Z9Pro', 'Black', 2],
    ['Z8MPro', 'Black', 0],
    ['P6S', 'White', 2],
    ['Z8M2', 'White', 0],
  ] as const) {
    await selectDevice(program, createDevice(model, edition));
    await window.evaluate((hash) => void (location.hash = hash), `#/${model}/buttonTest`);
    await window.getByText('to end the test').waitFor();
    await expect.poll(() => window.locator('.hair').count(), { message: model }).toBe(count);
  }
});
