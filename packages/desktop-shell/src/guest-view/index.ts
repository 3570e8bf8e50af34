export { createGuestView } from './GuestView';
export type { GuestView } from './GuestView';
