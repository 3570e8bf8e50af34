export { Caustics } from './Caustics';
