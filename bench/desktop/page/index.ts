import './clipboard.ts';
import './navigation.ts';
import './visibility.ts';

export { contextBridge } from './context-bridge.ts';
export { ipcRenderer } from './ipc-renderer.ts';
