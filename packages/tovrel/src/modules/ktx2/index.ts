export { transcodeKTX2 } from './transcodeKTX2';
