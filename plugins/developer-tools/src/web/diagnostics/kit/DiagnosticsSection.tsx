/*
 * Frames rows in a SettingsList under an optional heading and description; the list gets its top
 * margin only when one of these is there, so a bare section adds no gap.
 */
import { SettingsList } from '@vorn/ui';
import type { ReactNode } from 'react';

interface DiagnosticsSectionProps {
  title?: string;
  description?: string;
  qaId?: string;
  /** Rows, parted by hairlines. */
  children: ReactNode;
}

export const DiagnosticsSection = ({ title, description, qaId, children }: DiagnosticsSectionProps) => (
  <section>
    {title && <h2 className="font-medium">{title}</h2>}
    {description && <p className="text-muted-foreground">{description}</p>}
    <SettingsList data-qa-id={qaId} className={title || description ? 'mt-2' : undefined}>
      {children}
    </SettingsList>
  </section>
);
