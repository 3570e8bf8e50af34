export { targetFormat, transcodeKTX2 } from './transcodeKTX2';
