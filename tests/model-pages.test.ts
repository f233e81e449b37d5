import { expect, it } from 'vitest';
import { models, type ModelName, type ResponseScale } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { hasPage } from '#ui/core/tables/pages.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

/** A begin of 4 %, as the model stores it. */
const responseOf = ({ deadzoneSteps, curvePoints }: ResponseScale) => ({
  deadzone: {
    beginDeadzone: 4 * deadzoneSteps,
    endDeadzone: 100 * deadzoneSteps,
    beginAntiDeadzone: 0,
    endAntiDeadzone: 100 * deadzoneSteps,
  },
  curve: { type: 1, curvature: 100, points: Array.from({ length: curvePoints }, () => ({ x: 50, y: 50 })) },
});

function deviceOf(model: ModelName, edition: string): DeviceRecord {
  const trigger = { ...responseOf(models[model].triggers), hairTrigger: { enabled: true, mode: 2 } };
  const stick = responseOf(models[model].sticks);
  const gyro = { ...stick, advanceMap: { outputType: 1 } };
  const profile1 = {
    KeyProfiles: { L2: trigger, R2: trigger },
    Sticks: { Left: stick, Right: stick },
    Motion: { ...gyro, Aim: gyro, Tilt: gyro },
  };
  const device = { deviceId: model, productType: model, AssetsFolder: `${model}/${edition}` };
  return { ...device, currentProfileIndex: 1, profile1 } as unknown as DeviceRecord;
}

const [explained, plain] = ['Deadzone*, Anti-Deadzone*', 'Deadzone, Anti-Deadzone'];
const [triggers, sticks] = ['Curve Adjustment, Hair Trigger Mode', 'Curve Adjustment, Stick Trajectory'];
const motion = `${explained}, Curve Adjustment, X/Y Sensitivity Scale*`;

/** How their pages show the 4 %, what they have, with a star where that explains itself, and whether there is more. */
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

const choose = ({ window }: Program, device: DeviceRecord): Promise<void> =>
  window.evaluate(async (payload) => {
    const { ask } = globalThis.window.velkora;
    await ask('StoreDispatchPromiseRequest', { action: 'setDevice', payload });
    await ask('StoreDispatchPromiseRequest', { action: 'setCurrentDeviceId', payload: payload.deviceId });
  }, device);

it('opens the pages of each model, whichever way it stores its settings', async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  const openPage = async (path: string, control: string): Promise<string> => {
    await window.evaluate((hash) => void (location.hash = hash), path);
    await window.getByRole('tab', { name: control }).or(window.getByText(control)).first().waitFor();
    const value = await window.getByRole('slider').first().getAttribute('aria-valuetext');
    const titles = await window
      .locator('.panel h3')
      .evaluateAll((elements) =>
        elements.map((title) => title.textContent + (title.nextElementSibling ? '*' : '')),
      );
    const more = await window.getByRole('button', { name: 'Advanced Settings' }).count();
    return `${value}: ${titles.join(', ')}${more ? ' …' : ''}`;
  };
  for (const [model, edition, ...expected] of rows) {
    await choose(program, deviceOf(model, edition));
    const page = `#/${model}/profileInfo`;
    const seen = [
      await openPage(`${page}/triggers`, 'Left Trigger'),
      await openPage(`${page}/sticks`, 'Left Stick'),
      ...(hasPage(model, 'motion') ? [await openPage(`${page}/motion`, 'Activate Method')] : []),
    ];
    expect.soft([model, ...seen]).toEqual([model, ...expected]);
  }
});

it("goes from one model's page straight to another's", async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  const travelSwitch = window.getByRole('heading', { name: 'Trigger Travel Switch' });
  for (const [model, count] of [
    ['Z9Pro', 0],
    ['Z8MPro', 1],
    ['Z9Pro', 0],
  ] as const) {
    await choose(program, deviceOf(model, 'Black'));
    await window.evaluate((hash) => void (location.hash = hash), `#/${model}/profileInfo/triggers`);
    await window.getByRole('tab', { name: 'Left Trigger' }).waitFor();
    await expect.poll(() => travelSwitch.count()).toBe(count);
  }
});

it('shows hair triggers in the button test, unless the model shows none for unmapped keys', async () => {
  const program = await startProgram(new DataFolder());
  const { window } = program;
  for (const [model, edition, count] of [
    ['Z9Pro', 'Black', 2],
    ['Z8MPro', 'Black', 0],
    ['P6S', 'White', 2],
    ['Z8M2', 'White', 0],
  ] as const) {
    await choose(program, deviceOf(model, edition));
    await window.evaluate((hash) => void (location.hash = hash), `#/${model}/buttonTest`);
    await window.getByText('to end the test').waitFor();
    await expect.poll(() => window.locator('.hair').count(), { message: model }).toBe(count);
  }
});
