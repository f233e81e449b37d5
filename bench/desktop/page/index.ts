// The page's part of the bench. Its exports replace the package `electron` for the program's preload script.
import './clipboard.ts';
import './navigation.ts';
import './visibility.ts';

export { contextBridge } from './context-bridge.ts';
export { ipcRenderer } from './ipc-renderer.ts';
