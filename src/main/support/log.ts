import electronLog from 'electron-log/node.js';

/** The main side's log file. */
export const log = electronLog.create({ logId: 'main' });
