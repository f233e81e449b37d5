export { controllers, forgetControllers, plugIn, unplug } from './ports.ts';
export { controllerRoutes } from './routes.ts';
