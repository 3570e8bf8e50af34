/*
 * Lets the person create a workspace during onboarding, first by choosing a source and then by
 * filling in its screen. The chosen source reports its screen through `report`, and from that come
 * the primary button, the busy state and the cancel button handed to `render`. Its draft feeds the
 * diagram at the side. The choice lives twice: in state for rendering, and in `latestChoice` for
 * the next time the step is mounted.
 */
import type { OnboardingStepImplementation } from '@vorn/plugin-shell/contracts';
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import { Button } from '@vorn/ui';
import { type ComponentProps, useState } from 'react';
import { WorkspaceSourceList } from '../dialogs/CreateWorkspaceDialog';
import { useActivateCreatedWorkspace } from '../dialogs/useActivateCreatedWorkspace';
import { AnimatedHeight } from '../sources/AnimatedHeight';
import { type EnteredFolders, useWorkspaceLocationServices, type WorkspaceDraft } from '../sources/sourceHost';
import { useSourceScreenReport, useWorkspaceSources, WorkspaceSourceChoice } from '../sources/WorkspaceSourceChoice';
import { FoldersToAgentDiagram } from './FoldersToAgentDiagram';

interface SourceChoice {
  sourceKey?: string;
  folders?: EnteredFolders;
}

/** Outlives the step, which goes whenever another one is shown. */
let latestChoice: SourceChoice = {};

/** In the first run: the first workspace. */
export function WorkspaceOnboardingStep({
  next,
  children: render,
}: ComponentProps<OnboardingStepImplementation['Step']>) {
  const sources = useWorkspaceSources();
  const services = useWorkspaceLocationServices();
  // Read at mounting alone; later changes must go through `choose` to be seen.
  const [choice, setChoice] = useState(latestChoice);
  const [draft, setDraft] = useState<WorkspaceDraft>();
  const { screen, runPrimary, cancel, reset, report } = useSourceScreenReport();
  const activate = useActivateCreatedWorkspace(next);
  const onCreated = (workspace: Workspace) => {
    // Emptied before moving on, so that the step would start with a blank choice if it were shown
    // again.
    latestChoice = {};
    activate(workspace);
  };
  // No key, or one that no source has now, gives undefined, and the list of sources is shown.
  const source = sources.find(({ key }) => key === choice.sourceKey);
  // Bound to `source`, so a screen reported earlier can't leave its button behind while the list
  // is shown.
  const primary = source && screen?.primary;
  const isBusy = source !== undefined && (screen?.isBusy ?? false);
  const choose = (chosen: SourceChoice) => {
    latestChoice = chosen;
    setChoice(chosen);
  };
  const changeSource = () => {
    reset();
    setDraft(undefined);
    // What was entered is there again when this source is opened again.
    const { folders } = latestChoice;
    // Leaving out `sourceKey` leads back to the list. The folders come from `latestChoice`,
    // because `choice` may lack what was entered since the source was opened.
    choose(folders ? { folders } : {});
  };
  return render({
    title: 'Create a workspace',
    subtitle: 'Point Vorn at the folders you want the agent to work in. You can add more workspaces anytime.',
    body: (
      <AnimatedHeight>
        {source ? (
          <WorkspaceSourceChoice
            source={source}
            host={{
              origin: 'onboarding',
              appearance: 'filled',
              onCreated,
              onDraft: setDraft,
              entered: choice.folders,
              // Writes past the state on purpose of keeping `entered` as it was when the source
              // was opened; the entries are needed again only at the next opening.
              onEntered: (folders) => void (latestChoice = { ...latestChoice, folders }),
              ...services,
            }}
            report={report}
            onChangeSource={changeSource}
          />
        ) : (
          <WorkspaceSourceList sources={sources} onChoose={(sourceKey) => choose({ ...choice, sourceKey })} />
        )}
        {/* A clone can take half an hour, and nothing else in the first run can be used meanwhile. */}
        {isBusy && screen?.canCancel && (
          <Button variant="outline" className="mt-4" onClick={cancel}>
            Cancel
          </Button>
        )}
      </AnimatedHeight>
    ),
    aside: <FoldersToAgentDiagram draft={draft} />,
    primary: primary ? { ...primary, onClick: runPrimary } : null,
    skippable: true,
    busy: isBusy,
  });
}
