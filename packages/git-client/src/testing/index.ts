export { createHostileRepository } from './hostileRepository';
