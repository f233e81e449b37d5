export { controllers, forgetControllers, plugIn, unplug } from './ports.ts';
export { routes } from './routes.ts';
