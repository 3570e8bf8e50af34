/*
 * Renders the contributed cleanup sections around one shared draft registry and holds back saving
 * until the person applies. Each section receives a form handle from the registry, and the
 * registry's combined state says whether the bar shows and whether Apply is enabled. Applying
 * first previews the deletions: with none the drafts are saved at once, otherwise a dialog asks
 * and its answer saves them. Both paths run through one wrapper that keeps the busy flag and the
 * failure text for the bar.
 */
import { type ContributionOf, messageOf } from '@vorn/kernel';
import { ContributionView, useContributions, useValue } from '@vorn/kernel/react';
import { cleanupSectionPoint, type DeletePreview } from '@vorn/plugin-work-sessions/contracts';
import { Button, FieldError, mergeClasses, QuestionDialog, SettingsSectionHeading } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { useId, useState } from 'react';
import { CleanupDraftRegistry, describeDeletes, previewDeletes, saveDrafts } from './CleanupDrafts';

type Section = ContributionOf<typeof cleanupSectionPoint>;

/**
 * The draft handle is looked up by the section's contribution key, so the key ties a section to
 * its unsaved edits.
 */
function CleanupSection({ section, drafts }: { section: Section; drafts: CleanupDraftRegistry }) {
  const id = useId();
  const { title, description } = section.metadata;
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="font-medium">
        {title}
      </h2>
      <p className="mb-3 text-muted-foreground">{description}</p>
      <ContributionView contribution={section} props={{ form: drafts.handleFor(section.key) }} />
    </section>
  );
}

interface ChangesBarProps {
  /**
   * The bar stays mounted while hidden so that it can fade both ways; inert then keeps its buttons
   * out of reach of focus and clicks.
   */
  isShown: boolean;
  isApplying: boolean;
  canApply: boolean;
  /** Why the changes could not be applied. They are still there. */
  failure: string | undefined;
  onDiscard: () => void;
  onApply: () => void;
}

/** Floats at the lower edge of the settings, above whatever is scrolled there. */
const ChangesBar = ({ isShown, isApplying, canApply, failure, onDiscard, onApply }: ChangesBarProps) => (
  <div
    inert={!isShown}
    data-qa-id="cleanup-changes"
    className={mergeClasses(
      'absolute inset-x-10 bottom-4 mx-auto flex max-w-174 items-center gap-3 rounded-xl border bg-popover py-2.5 pr-3 pl-4 shadow-lg max-md:inset-x-6',
      'transition-[opacity,translate,scale,visibility] duration-200 ease-out',
      isShown ? '' : 'invisible translate-y-3 scale-98 opacity-0 duration-150',
    )}
  >
    <TriangleAlert className="size-4 flex-none text-warning" />
    <div role="status" className="min-w-0 flex-1">
      {isShown && (
        <>
          <p className="font-medium">Changes not yet applied</p>
          {failure ? (
            <FieldError>{failure}</FieldError>
          ) : (
            <p className="leading-snug text-muted-foreground">
              Applying immediately runs cleanup on matching sessions and worktrees.
            </p>
          )}
        </>
      )}
    </div>
    <Button variant="ghost" size="sm" disabled={isApplying} onClick={onDiscard}>
      Discard
    </Button>
    <Button size="sm" disabled={isApplying || !canApply} onClick={onApply}>
      {isApplying ? 'Applying…' : 'Apply'}
    </Button>
  </div>
);

/** When sessions and what belongs to them go by themselves. Nothing is saved before "Apply". */
export function CleanupSettings() {
  // Contributions without an implementation are left out, otherwise their title and description
  // would stand over an empty view.
  const sections = useContributions(cleanupSectionPoint).filter(({ implementation }) => implementation);
  // Kept in state so that every render hands the sections the same registry, and with it the same
  // drafts.
  const [drafts] = useState(() => new CleanupDraftRegistry());
  const { dirty, valid } = useValue(drafts.state);
  const [isApplying, setApplying] = useState(false);
  const [failure, setFailure] = useState<string>();
  const [isAsking, setAsking] = useState(false);
  // Still read while the question fades.
  const [deletes, setDeletes] = useState<readonly DeletePreview[]>([]);

  // Does not reject: an error from the step becomes the failure text, so callers can drop the
  // promise. The old failure goes first, and the busy flag is cleared on success and failure
  // alike.
  async function run(step: () => Promise<void>): Promise<void> {
    setApplying(true);
    setFailure(undefined);
    try {
      await step();
    } catch (error) {
      setFailure(messageOf(error));
    } finally {
      setApplying(false);
    }
  }
  // If the preview throws, nothing is saved. When there are matches this run ends as the question
  // opens, so the bar is no longer busy while the person decides; saving is then a second run.
  const apply = () =>
    run(async () => {
      const matches = await previewDeletes(drafts);
      setDeletes(matches);
      if (matches.length > 0) setAsking(true);
      else await saveDrafts(drafts);
    });
  // The failure is cleared with the drafts, otherwise it would show again in the bar at the next
  // edit.
  const discard = () => {
    setFailure(undefined);
    drafts.discardAll();
  };

  return (
    <>
      <SettingsSectionHeading />
      {sections.map((section) => (
        <CleanupSection key={section.key} section={section} drafts={drafts} />
      ))}
      {/* So that the last row can be scrolled clear of the bar. */}
      {dirty && <div className="h-14" />}
      <ChangesBar
        isShown={dirty}
        isApplying={isApplying}
        canApply={valid}
        failure={failure}
        onDiscard={discard}
        onApply={() => void apply()}
      />
      <QuestionDialog
        open={isAsking}
        title="Apply cleanup changes?"
        description={`${describeDeletes(deletes)} currently match your deletion rules and will be permanently deleted (worktrees with uncommitted changes are skipped).`}
        onClose={() => setAsking(false)}
        answers={[
          {
            label: 'Apply and delete',
            variant: 'destructive',
            // The call to run inside this method reaches the component's function, because a
            // shorthand method does not put its own name in scope. The dialog closes first, so
            // progress and failure show in the bar.
            run() {
              setAsking(false);
              void run(() => saveDrafts(drafts));
            },
          },
        ]}
      />
    </>
  );
}
