export { createHostileRepository, type HostileRepository } from './hostileRepository';
