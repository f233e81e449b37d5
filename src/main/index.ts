import { startApplication } from './start-application.ts';

startApplication();
