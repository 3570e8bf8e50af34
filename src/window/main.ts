import '@vorn/ui/styles.css';
import { whenFirstFrameIsDrawn } from '@vorn/ui/first-frame';

// What the page already holds is seen before the interface takes the processor for itself.
void whenFirstFrameIsDrawn().then(() => import('./startWindow'));
