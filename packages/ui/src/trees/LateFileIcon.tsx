import { lateView, LoadingContext } from '../layout/lateView';
import { mergeClasses } from '../styling/mergeClasses';

const FileIcon = lateView(async () => (await import('./FileIcon')).FileIcon);

/** The icon of a file's kind, outside of the views that have the icons with them. */
export const LateFileIcon = ({ path, className }: { path: string; className?: string | undefined }) => (
  <LoadingContext value={<span className={mergeClasses('size-4 flex-none', className)} />}>
    <FileIcon path={path} {...(className && { className })} />
  </LoadingContext>
);
