export { parseHDR } from './parseHDR';
