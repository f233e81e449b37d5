import './clipboard.ts';
import './keys.ts';
import './navigation.ts';
import './question.ts';

export { contextBridge } from './context-bridge.ts';
export { ipcRenderer } from './ipc-renderer.ts';
