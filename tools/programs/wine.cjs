// @ts-check
// Makes up for what Wine lacks. Node loads it with its flag -r, so it is plain JavaScript.
const { writeSync } = process.getBuiltinModule('node:fs');
const { connect, Socket } = process.getBuiltinModule('node:net');
const { Writable } = process.getBuiltinModule('node:stream');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

/** Node can't tell what kind of pipe it got. */
function writeToPipes() {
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

/** There are no signals. The names of some come through a socket instead, which closes with whoever started this. */
function listenForSignals() {
  connect(Number(process.env.VELKORA_SIGNALS), '127.0.0.1')
    .on('data', (name) => process.emit(/** @type {'SIGINT'} */ (String(name))))
    .on('close', () => process.exit())
    .unref();
}

if (isMainThread) {
  writeToPipes();
  listenForSignals();
}

// `fetch` asks for this before it connects, which fails then.
Socket.prototype.setKeepAlive = function () {
  return this;
};
