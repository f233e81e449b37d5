/** So many milliseconds a test waits for what must happen, however busy the machine is. */
export const patience = 30_000;
