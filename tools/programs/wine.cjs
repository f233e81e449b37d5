// @ts-check
// Works around gaps in Wine. Node loads this file with its flag -r.
const { writeSync } = process.getBuiltinModule('node:fs');
const { connect, Socket } = process.getBuiltinModule('node:net');
const { Writable } = process.getBuiltinModule('node:stream');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

/** @param {number} file 1 for the standard output, 2 for errors. */
const outputTo = (file) =>
  new Writable({
    write(chunk, _encoding, done) {
      writeSync(file, chunk);
      done();
    },
  });

/** Replaces the output streams of this process, as Node can't find out the type of its output pipes in Wine. */
function replaceOutput() {
  Object.defineProperty(process, 'stdout', { value: outputTo(1) });
  Object.defineProperty(process, 'stderr', { value: outputTo(2) });
}

/** Ends this process when the one that started it has ended. That one runs outside Wine, and its socket then closes. */
function endWithParent() {
  connect(Number(process.env.VELKORA_PARENT_PORT), '127.0.0.1')
    .on('close', () => process.exit())
    .resume()
    .unref();
}

// Worker threads load this file, too.
if (isMainThread) {
  replaceOutput();
  endWithParent();
}

// `fetch` calls this method before the socket is connected, which fails in Wine.
Socket.prototype.setKeepAlive = function () {
  return this;
};
