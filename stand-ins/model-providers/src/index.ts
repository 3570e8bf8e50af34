export { startModelProviders } from './startModelProviders';
