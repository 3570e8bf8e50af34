export { createTinyModel, type TinyModelOptions } from './createTinyModel';
