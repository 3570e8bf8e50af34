/*
 * Shows toasts and notices, some standing and some raised by a button. The standing toasts are
 * created in an effect, sent to their own Toaster by its id, and dismissed on unmount. The two
 * buttons raise toasts without that id, so these do not join the standing ones. The theme comes
 * from the caller and is passed down to the Toaster.
 */
import { Info, TriangleAlert } from 'lucide-react';
import { useEffect } from 'react';
import { Button } from '../../button/Button';
import { Alert, AlertAction, AlertDescription, AlertTitle } from '../../display/Alert';
import { Progress } from '../../display/Progress';
import { SavedToast } from '../../display/SavedToast';
import { toast, Toaster } from '../../display/Toaster';
import { Line, Picture, Section } from '../Sheet';

/**
 * Ties the toasts to their Toaster: the same string is used as toasterId and as the Toaster's id,
 * and the toasts would not show up there if the two differed.
 */
const STANDING = 'gallery';

/** Toasts that stay where they are. */
function StandingToasts({ theme }: { theme: 'light' | 'dark' }) {
  // Runs once per mount because of the empty dependency list, so a change of theme redraws the
  // Toaster without raising the toasts again.
  useEffect(() => {
    const stays = { toasterId: STANDING, duration: Infinity };
    const ids = [
      toast.loading('Loading Qwen3 8B', {
        ...stays,
        description: <Progress value={62} aria-label="Loaded" className="mt-2" />,
      }),
      toast.error('Could not save the layout', {
        ...stays,
        description: 'The panes went back to where they were.',
      }),
      toast.success('Worktree deleted', {
        ...stays,
        description: 'Branch vorn/login-test and its worktree were removed.',
      }),
    ];
    // Toasts live in a store outside React and these have an infinite duration, so without this
    // cleanup a second mount would add three more.
    return () => ids.forEach((id) => toast.dismiss(id));
  }, []);
  return (
    <Picture>
      {/* In the flow of the page, so that they make room for each other at any text size. */}
      <Toaster
        id={STANDING}
        theme={theme}
        expand
        closeButton
        className="static! flex! max-w-89 flex-col gap-3 [&>li]:relative! [&>li]:h-auto! [&>li]:transform-none!"
      />
    </Picture>
  );
}

/**
 * The alerts use role="note" since they are present from the start and should not be announced
 * like sudden messages.
 */
export const Messages = ({ theme }: { theme: 'light' | 'dark' }) => (
  <Section title="Toasts and notices">
    <StandingToasts theme={theme} />
    <SavedToast message="Added to Saved" onView={() => {}} onUndo={() => {}} onClose={() => {}} dismissible />
    <Alert role="note">
      <Info />
      <AlertTitle>Review first is on</AlertTitle>
      <AlertDescription>The agent asks before it edits files or runs commands.</AlertDescription>
    </Alert>
    <Alert role="note" variant="destructive">
      <TriangleAlert />
      <AlertTitle>Git could not be found</AlertTitle>
      <AlertDescription>Install it, then start Vorn again.</AlertDescription>
      <AlertAction>
        <Button size="xs" variant="outline">
          Retry
        </Button>
      </AlertAction>
    </Alert>
    <Line>
      <Button variant="outline" onClick={() => toast.info('A new version is ready')}>
        Show a toast
      </Button>
      <Button
        variant="outline"
        onClick={() => toast.warning('The disk is nearly full', { action: { label: 'Clean up', onClick: () => {} } })}
      >
        With an action
      </Button>
    </Line>
  </Section>
);
