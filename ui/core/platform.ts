import type { Bridge } from '#common/bridge.ts';

declare global {
  interface Window {
    readonly velkora: Bridge;
  }
}

/** The connection to the main side. `src/preload` provides it. */
export const bridge: Bridge = window.velkora;
