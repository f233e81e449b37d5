/** How long a test waits for something that must happen, in ms. It's enough for a very busy machine. */
export const maxWait = 30_000;
