import type { OnboardingStepImplementation } from '@vorn/plugin-shell/contracts';
import { type ComponentProps, useState } from 'react';
import { WorkspaceSourceList } from '../dialogs/CreateWorkspaceDialog';
import { useActivateCreatedWorkspace } from '../dialogs/useActivateCreatedWorkspace';
import { AnimatedHeight } from '../sources/AnimatedHeight';
import { useWorkspaceLocationServices, type WorkspaceDraft } from '../sources/sourceHost';
import { useSourceScreenReport, useWorkspaceSources, WorkspaceSourceChoice } from '../sources/WorkspaceSourceChoice';
import { FoldersToAgentDiagram } from './FoldersToAgentDiagram';

/** In the first run: the first workspace. */
export function WorkspaceOnboardingStep({
  next,
  children: render,
}: ComponentProps<OnboardingStepImplementation['Step']>) {
  const sources = useWorkspaceSources();
  const services = useWorkspaceLocationServices();
  const [sourceKey, setSourceKey] = useState<string>();
  const [draft, setDraft] = useState<WorkspaceDraft>();
  const { screen, runPrimary, reset, report } = useSourceScreenReport();
  const onCreated = useActivateCreatedWorkspace(next);
  const source = sources.find(({ key }) => key === sourceKey);
  const primary = source && screen?.primary;
  const changeSource = () => {
    reset();
    setDraft(undefined);
    setSourceKey(undefined);
  };
  return render({
    title: 'Create a workspace',
    subtitle: 'Point Vorn at the folders you want the agent to work in. You can add more workspaces anytime.',
    body: (
      <AnimatedHeight>
        {source ? (
          <WorkspaceSourceChoice
            source={source}
            host={{ origin: 'onboarding', appearance: 'filled', onCreated, onDraft: setDraft, ...services }}
            report={report}
            onChangeSource={changeSource}
          />
        ) : (
          <WorkspaceSourceList sources={sources} onChoose={setSourceKey} />
        )}
      </AnimatedHeight>
    ),
    aside: <FoldersToAgentDiagram draft={draft} />,
    primary: primary ? { ...primary, onClick: runPrimary } : null,
    skippable: true,
    busy: source !== undefined && (screen?.isBusy ?? false),
  });
}
