import './clipboard.ts';
import './navigation.ts';
import './sight.ts';

export { contextBridge } from './context-bridge.ts';
export { ipcRenderer } from './ipc-renderer.ts';
