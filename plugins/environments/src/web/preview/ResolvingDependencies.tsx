/*
 * A spinner with text, whose status role lets screen readers announce it.
 */
import { Spinner } from '@vorn/ui';

export const ResolvingDependencies = () => (
  <p role="status" className="flex items-center gap-2 text-muted-foreground">
    <Spinner />
    Resolving dependencies…
  </p>
);
