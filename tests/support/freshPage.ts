import { toast } from 'sonner';
import { beforeEach } from 'vitest';
import { cleanup } from 'vitest-browser-react';

// What belongs to the page, and not to what a test draws in it: a toast of the test before could lie over a button of the
// next, and what a view has kept for later would be in the next test's view. It may keep that when it goes.
beforeEach(async () => {
  await cleanup();
  toast.dismiss();
  localStorage.clear();
});
