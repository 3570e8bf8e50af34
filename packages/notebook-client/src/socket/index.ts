export { FramedSocket } from './FramedSocket';
export type { Answer, DaemonInfo, Greeting, NotebookTarget } from './greetings';
