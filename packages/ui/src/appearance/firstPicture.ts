import { showFirstFrame } from './showFirstFrame';

showFirstFrame();
