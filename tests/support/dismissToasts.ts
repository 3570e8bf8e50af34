import { toast } from 'sonner';
import { beforeEach } from 'vitest';

// They belong to the page, not to what a test draws in it: one of the test before could lie over a button of the next.
beforeEach(() => void toast.dismiss());
