import { lateView, LoadingContext } from '../layout/lateView';
import { mergeClasses } from '../styling/mergeClasses';

interface FileIconProps {
  path: string;
  className?: string | undefined;
}

const IconPlace = ({ className }: Pick<FileIconProps, 'className'>) => (
  <span className={mergeClasses('size-4 flex-none', className)} />
);

const FileIcon = lateView<FileIconProps>(async () => {
  try {
    return (await import('./FileIcon')).FileIcon;
  } catch (error) {
    // No session stops working for want of an icon.
    console.error('The icons of files could not be loaded.', error);
    return IconPlace;
  }
});

/** The icon of a file's kind, outside of the views that have the icons with them. */
export const LateFileIcon = (props: FileIconProps) => (
  <LoadingContext value={<IconPlace className={props.className} />}>
    <FileIcon {...props} />
  </LoadingContext>
);
