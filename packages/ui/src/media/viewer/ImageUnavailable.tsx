/*
 * Stands in for a picture that could not be shown and names it; the icon is hidden from screen
 * readers.
 */
import { ImageOff } from 'lucide-react';
import { mergeClasses } from '../../styling/mergeClasses';

export const ImageUnavailable = ({ name, className }: { name: string; className?: string }) => (
  <span
    data-qa-id="chat-image-unavailable"
    className={mergeClasses('inline-flex items-center gap-1.5 align-middle text-xs text-muted-foreground', className)}
  >
    <ImageOff aria-hidden />
    Couldn't show {name}
  </span>
);
