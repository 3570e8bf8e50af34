export { Ltc } from './Ltc';
