/*
 * Draws the settings dialog: a list of sections grouped by category on the left, the chosen
 * section on the right. The address holds the choice, not local state: a link changes the route,
 * the route parameter picks the section, and closing navigates away. Categories and sections are
 * separate contributions, joined by the category's key. The content is keyed by section, so
 * changing sections mounts a new view instead of reusing the old one's state.
 */
import { Link, useNavigate, useParams } from '@tanstack/react-router';
import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { settingsCategoryPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { Dialog, DialogContent, DialogTitle, Empty, EmptyDescription, EmptyHeader, EmptyTitle } from '@vorn/ui';
import { useFocusOnPageAfterwards } from '../useFocusOnPageAfterwards';

type Section = ContributionOf<typeof settingsSectionPoint>;

/**
 * One entry of the list. `aria-current` both tells assistive technology which page is open and
 * switches on the selected background.
 */
function SectionLink({ section, isShown }: { section: Section; isShown: boolean }) {
  // The icon is optional; its fixed-size slot is drawn regardless, so that titles line up.
  const Icon = section.implementation?.icon;
  return (
    <Link
      to={`/settings/${section.id}` as never}
      aria-current={isShown ? 'page' : undefined}
      className="flex h-7.5 items-center gap-1.5 rounded-sm border border-transparent px-2.25 aria-[current=page]:bg-state-selected outline-hidden hover:bg-state-hover focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34"
    >
      <span className="grid size-4 place-items-center text-muted-foreground">{Icon && <Icon />}</span>
      <span className="truncate">{section.metadata.title}</span>
    </Link>
  );
}

/** The settings of all plugins, over the page that was shown before. */
export default function SettingsHost() {
  const navigate = useNavigate();
  // With `strict: false` the parameters come from whichever route matched, so `section` is
  // undefined when the address names none.
  const { section: shownId } = useParams({ strict: false }) as { section?: string };
  const categories = useContributions(settingsCategoryPoint);
  const sections = useContributions(settingsSectionPoint);
  // Only an address without a section falls back to the first one. An unknown id, say
  // `/settings/gone`, leaves `shown` undefined and leads to the "not there" text, as does an empty
  // list of sections.
  const shown = sections.find(({ id }) => id === shownId) ?? (shownId === undefined ? sections[0] : undefined);
  // The dialog is always rendered open, so leaving the route is what takes it away.
  const close = () => void navigate({ to: '/' });
  useFocusOnPageAfterwards();
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && close()}>
      <DialogContent className="top-13 grid h-[calc(100dvh-4.25rem)] max-h-240 w-[calc(100vw-2rem)] max-w-320 translate-y-0 grid-cols-[232px_1fr] gap-0 overflow-hidden bg-background p-0 max-md:grid-cols-[168px_1fr] sm:max-w-320 dark:bg-card">
        <nav
          aria-label="Settings"
          className="on-tint overflow-y-auto border-r border-border-subtle bg-pane-raised p-2 dark:bg-background"
        >
          {categories.map(({ key, metadata: { title } }) => {
            // A category without sections gets no heading. The list is built per category, but
            // `shown` is looked up among all sections, whatever their category.
            const members = sections.filter(({ metadata }) => metadata.category === key);
            return (
              members.length > 0 && (
                <section key={key} aria-label={title} className="mb-2">
                  <h2 className="flex h-8 items-center pl-8 text-xs font-medium text-muted-foreground">{title}</h2>
                  {members.map((section) => (
                    <SectionLink key={section.key} section={section} isShown={section.key === shown?.key} />
                  ))}
                </section>
              )
            );
          })}
        </nav>
        <div className="flex min-h-0 min-w-0 flex-col overflow-y-auto px-8 pb-8">
          <header className="flex h-12 flex-none items-center gap-2 text-muted-foreground">
            Settings
            {shown && (
              <>
                <span aria-hidden>/</span>
                <DialogTitle className="text-sm font-medium text-foreground">{shown.metadata.title}</DialogTitle>
              </>
            )}
          </header>
          {shown ? (
            <div className="mx-auto mt-3 grid w-full max-w-174 gap-6">
              {shown.metadata.description && <p className="text-muted-foreground">{shown.metadata.description}</p>}
              <ContributionView key={shown.key} contribution={shown} select={({ component }) => component} />
            </div>
          ) : (
            <Empty className="flex-1">
              <EmptyHeader>
                <EmptyTitle>This page is not there</EmptyTitle>
                <EmptyDescription>Choose another one from the list.</EmptyDescription>
              </EmptyHeader>
            </Empty>
          )}
        </div>
      </DialogContent>
    </Dialog>
  );
}
