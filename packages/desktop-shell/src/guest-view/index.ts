export { createGuestView } from './GuestView';
export type { GuestView, GuestViewListener } from './GuestView';
