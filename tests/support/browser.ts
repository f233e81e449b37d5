import { chromium, type Browser } from 'playwright-core';
import { ensureChromium } from '../../tools/programs/chromium.ts';

/** Features of Chromium that the tests switch off. This list replaces Playwright's own. */
const disabledFeatures = [
  // Each window would load two more pages for its address bar, and start a process in advance for the next page.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'SpareRendererForSitePerProcess',
  // These would use the network, or change how a page loads.
  'AimEnabled',
  'HttpsUpgrades',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
];

let browser: Promise<Browser> | undefined;

async function launch(): Promise<Browser> {
  const args = [`--disable-features=${disabledFeatures.join()}`];
  return chromium.launch({ executablePath: await ensureChromium(), args });
}

/** Returns the browser that shows the windows of all programs. It ends with the process that runs the tests. */
export const openBrowser = (): Promise<Browser> => (browser ??= launch());
