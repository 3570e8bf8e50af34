export { createTinyModel } from './createTinyModel';
