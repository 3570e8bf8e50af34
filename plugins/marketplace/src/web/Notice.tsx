/*
 * Draws a tinted box with a warning triangle and a title, and optionally a description and further
 * content. The tone picks the surface and the icon colour from one table, while the triangle is
 * the same for each tone.
 */
import { mergeClasses } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

const LOOKS = {
  plain: { surface: 'bg-state-hover', icon: 'text-muted-foreground' },
  warning: { surface: 'bg-warning-surface', icon: 'text-warning' },
  destructive: { surface: 'bg-destructive-surface', icon: 'text-destructive' },
};

interface NoticeProps {
  tone: keyof typeof LOOKS;
  title: string;
  /**
   * An empty string or null draws no paragraph.
   */
  description?: ReactNode;
  /** Stands below the words, over the whole width. */
  children?: ReactNode;
  /**
   * Reaches the outer div with the other remaining props, so that screen readers announce the
   * notice when it appears.
   */
  role?: 'alert';
  'data-qa-id'?: string;
}

/** What the person should know before they go on. */
export const Notice = ({ tone, title, description, children, ...props }: NoticeProps) => (
  <div {...props} className={mergeClasses('on-tint grid gap-2.5 rounded-lg p-3', LOOKS[tone].surface)}>
    <div className="flex gap-2.5">
      <TriangleAlert className={mergeClasses('mt-0.5 size-4 flex-none', LOOKS[tone].icon)} />
      <div className="grid min-w-0 gap-0.5">
        <p className="font-medium">{title}</p>
        {description && <p className="leading-snug wrap-anywhere text-muted-foreground">{description}</p>}
      </div>
    </div>
    {children}
  </div>
);
