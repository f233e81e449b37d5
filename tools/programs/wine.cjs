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

/** Windows doesn't know who that is, but a socket of his closes with him. */
function endWithStarter() {
  connect(Number(process.env.VELKORA_STARTER), '127.0.0.1')
    .on('close', () => process.exit())
    .resume()
    .unref();
}

if (isMainThread) {
  writeToPipes();
  endWithStarter();
}

// `fetch` asks for this before it connects, which fails then.
Socket.prototype.setKeepAlive = function () {
  return this;
};
