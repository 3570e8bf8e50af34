import { type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';
import { HeadingSlotsContext, SectionInformationContext } from './settingsContexts';

interface SettingsSectionHeadingProps {
  /** Without it, the title of the page's contribution. */
  title?: ReactNode;
  /** Without it, the description of the page's contribution; an empty one shows none. */
  description?: ReactNode;
  /** Stands before the title where no frame shows it. */
  leading?: ReactNode;
  /** What can be done to the whole page. */
  actions?: ReactNode;
  /** Stands after the title. */
  children?: ReactNode;
}

const into = (slot: HTMLElement | null, content: ReactNode) => (slot && content ? createPortal(content, slot) : null);

/** Every settings page begins with it. The frame of the settings shows it in its header. */
export function SettingsSectionHeading({ leading, actions, children, ...given }: SettingsSectionHeadingProps) {
  const section = useContext(SectionInformationContext);
  const slots = useContext(HeadingSlotsContext);
  const title = given.title ?? section?.title;
  const description = given.description === undefined ? section?.description : given.description;
  const heading = <h1 className="truncate font-medium text-foreground">{title}</h1>;
  if (slots) {
    return (
      <>
        {into(
          slots.title,
          <>
            {heading}
            {children}
          </>,
        )}
        {into(slots.description, description && <p className="text-muted-foreground">{description}</p>)}
        {into(slots.actions, actions)}
      </>
    );
  }
  return (
    <header className="flex items-center justify-between gap-4">
      <div className="min-w-0">
        <div className="flex items-center gap-2">
          {leading}
          {heading}
          {children}
        </div>
        {description && (
          <p
            title={typeof description === 'string' ? description : undefined}
            className="truncate text-muted-foreground"
          >
            {description}
          </p>
        )}
      </div>
      {actions && <div className="flex flex-none items-center gap-2">{actions}</div>}
    </header>
  );
}
