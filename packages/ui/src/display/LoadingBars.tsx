import { type ReactNode, useEffect, useState } from 'react';
import { mergeClasses } from '../styling/mergeClasses';

const APPEARS_AFTER_MS = 300;

/** What is over in a moment shows nothing, and takes no other place than what follows. */
export function LoadingBars({
  label,
  children,
  ...props
}: {
  label: string;
  children: ReactNode;
  'data-qa-id'?: string;
}) {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), APPEARS_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div role="status" aria-busy aria-label={label} {...props}>
      <span className="sr-only">{label}</span>
      <div aria-hidden className={mergeClasses('grid gap-2', !isLate && 'invisible')}>
        {children}
      </div>
    </div>
  );
}
