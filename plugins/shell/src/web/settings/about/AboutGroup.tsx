/*
 * Frames a titled list of settings rows, with an optional description between heading and rows.
 */
import { SettingsList } from '@vorn/ui';
import { type ReactNode, useId } from 'react';

interface AboutGroupProps {
  title: string;
  description?: string;
  children: ReactNode;
}

/** Rows of the page that belong together. */
export function AboutGroup({ title, description, children }: AboutGroupProps) {
  // Names the section by its heading; a generated id keeps several groups on a page apart.
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="font-medium">
        {title}
      </h2>
      {description && <p className="text-muted-foreground">{description}</p>}
      <SettingsList className="mt-3">{children}</SettingsList>
    </section>
  );
}
