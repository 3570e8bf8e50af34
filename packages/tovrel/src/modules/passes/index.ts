export { Passes } from './Passes';
