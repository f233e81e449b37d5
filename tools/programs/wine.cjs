// @ts-check
// Works around gaps in Wine. Node loads this file with its flag -r, so it's plain JavaScript.
const { writeSync } = process.getBuiltinModule('node:fs');
const { connect, Socket } = process.getBuiltinModule('node:net');
const { Writable } = process.getBuiltinModule('node:stream');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

/** Replaces the output streams: in Wine, Node can't find out the type of its output pipes. */
function replaceOutput() {
  for (const [name, file] of /** @type {const} */ ([
    ['stdout', 1],
    ['stderr', 2],
  ])) {
    const value = new Writable({
      write(chunk, _, done) {
        writeSync(file, chunk);
        done();
      },
    });
    Object.defineProperty(process, name, { value });
  }
}

/**
 * Ends this process when the one that started it has ended. That one runs outside Wine, where this process can't see
 * it, but the socket between them closes.
 */
function endWithStarter() {
  connect(Number(process.env.VELKORA_STARTER), '127.0.0.1')
    .on('close', () => process.exit())
    .resume()
    .unref();
}

if (isMainThread) {
  replaceOutput();
  endWithStarter();
}

// `fetch` calls this before it is connected, which fails in Wine.
Socket.prototype.setKeepAlive = function () {
  return this;
};
