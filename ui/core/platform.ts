import type { Bridge } from '#common/bridge.ts';

declare global {
  interface Window {
    readonly velkora: Bridge;
  }
}

export const bridge: Bridge = window.velkora;
