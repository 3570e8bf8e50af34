import { lazy, Suspense } from 'react';

const FileIcon = lazy(async () => ({ default: (await import('./FileIcon')).FileIcon }));

/** The icon of a file's kind, outside of the views that have the icons with them. */
export const LateFileIcon = ({ path, className }: { path: string; className?: string | undefined }) => (
  <Suspense fallback={<span className="size-4 flex-none" />}>
    <FileIcon path={path} {...(className && { className })} />
  </Suspense>
);
