/*
 * Lets a person add or edit a custom AI provider, either as a step of a dialog or inline within a
 * page. The form hook holds the state and the submit logic, and one set of fields serves both
 * layouts, which differ only in frame, texts and buttons. Saving itself is the caller's work: it
 * receives the provider through `onSubmit` and reports back through `pending` and `error`.
 */
import { useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { type CustomAiProvider, CUSTOM_PROVIDER_DOCUMENTATION_URL } from '@vorn/plugin-core/contracts';
import { Button, ExternalLink } from '@vorn/ui';
import { ArrowUpRight } from 'lucide-react';
import { submitting } from '../../submitting';
import { BackButton, DialogStep, SubmitButton } from '../DialogStep';
import { CustomProviderFields } from './CustomProviderFields';
import { useCustomProviderForm } from './useCustomProviderForm';

function SetupGuide() {
  const sdk = useSdk();
  return (
    <ExternalLink
      href={CUSTOM_PROVIDER_DOCUMENTATION_URL}
      onOpen={(url) => void openLink(sdk, url)}
      className="inline-flex items-center gap-0.75 font-medium text-foreground"
    >
      Setup guide
      <ArrowUpRight className="size-3" />
    </ExternalLink>
  );
}

interface CustomProviderDialogProps {
  /** The provider to edit; without one, a new one is made. */
  existing?: CustomAiProvider | undefined;
  /** The ids that are taken. */
  blockedIds: readonly string[];
  /**
   * Set by the caller while a save runs. It disables the buttons, and further submits are ignored.
   */
  pending: boolean;
  /** Why the last attempt to save failed. */
  error: string | undefined;
  /**
   * The inline layout has no title and no way back, and its button always says "Save changes",
   * whether or not `existing` is given.
   */
  layout?: 'dialog' | 'inline';
  /**
   * When given, Back takes the place of Cancel in the dialog's footer, and `onCancel` is then not
   * called from there.
   */
  onBack?: (() => void) | undefined;
  onCancel: () => void;
  onSubmit: (provider: CustomAiProvider) => void;
}

/** An endpoint of the person's choice, with the models that it serves. */
export function CustomProviderDialog({
  existing,
  blockedIds,
  pending,
  error,
  layout = 'dialog',
  onBack,
  onCancel,
  onSubmit,
}: CustomProviderDialogProps) {
  const state = useCustomProviderForm({ existing, blockedIds, onSubmit });
  const { isEditing } = state;
  // Both layouts submit through this check, so a form event that arrives during a save doesn't
  // start a second one.
  const submit = () => {
    if (!pending) state.submit();
  };
  // Made once for either layout, so the error of a failed save shows in the same place among the
  // fields.
  const fields = <CustomProviderFields state={state} error={error} />;

  if (layout === 'inline') {
    return (
      <form noValidate className="grid min-w-0 gap-5" onSubmit={submitting(submit)}>
        {fields}
        <div className="flex flex-wrap items-center justify-between gap-2">
          <p className="text-muted-foreground">
            OpenAI- or Anthropic-compatible endpoint. <SetupGuide />
          </p>
          <div className="ml-auto flex gap-2">
            <Button variant="ghost" disabled={pending} onClick={onCancel}>
              Cancel
            </Button>
            <SubmitButton variant="outline" pending={pending} busy="Saving…">
              Save changes
            </SubmitButton>
          </div>
        </div>
      </form>
    );
  }
  // `pending` goes to the step as well as to the buttons, because the step also manages the
  // keyboard focus while its controls wait.
  return (
    <DialogStep
      pending={pending}
      title={isEditing ? 'Edit custom provider' : 'Add custom AI provider'}
      description={
        <>
          Add an OpenAI- or Anthropic-compatible endpoint. <SetupGuide />
        </>
      }
      onSubmit={submit}
      footer={
        <>
          {onBack ? (
            <BackButton disabled={pending} onClick={onBack} />
          ) : (
            <Button variant="outline" disabled={pending} onClick={onCancel}>
              Cancel
            </Button>
          )}
          <SubmitButton pending={pending} busy={isEditing ? 'Saving…' : 'Adding…'}>
            {isEditing ? 'Save changes' : 'Add AI Provider'}
          </SubmitButton>
        </>
      }
    >
      {fields}
    </DialogStep>
  );
}
