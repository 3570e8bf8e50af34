/*
 * Lists the ways to start a workspace and shows the chosen one inside a frame that draws the main
 * button elsewhere. The source's component calls `present` with a description of its screen, which
 * becomes a breadcrumb and a form here. `SourceScreenReporter` passes that screen up: label and
 * flags go into state, so the frame renders again, and handlers go into refs. A click on the
 * frame's button comes back through `runPrimary`, which reads the newest handler from its ref.
 */
import { useContributions } from '@vorn/kernel/react';
import {
  type WorkspaceSourceImplementation,
  workspaceSourcePoint,
  type WorkspaceSourceScreen,
} from '@vorn/plugin-work-sessions/contracts';
import { Button } from '@vorn/ui';
import { ChevronRight } from 'lucide-react';
import { motion } from 'motion/react';
import { type FormEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { NewFolderForm } from './NewFolderForm';
import { type WorkspaceSourceHost, WorkspaceSourceHostContext } from './sourceHost';

export interface WorkspaceSource {
  key: string;
  title: string;
  description: string;
  implementation: WorkspaceSourceImplementation;
}

/** The ways in which a workspace can begin. */
export function useWorkspaceSources(): readonly WorkspaceSource[] {
  // A contribution without an implementation is left out of the list until it has one.
  const contributions = useContributions(workspaceSourcePoint);
  const sources = useMemo(
    () =>
      contributions.flatMap(({ key, metadata, implementation }) =>
        implementation ? [{ key, title: metadata.title, description: metadata.description, implementation }] : [],
      ),
    [contributions],
  );
  // Lives across renders, so a source is prepared once per mounted caller even when the
  // contributions change.
  const prepared = useRef(new Set<string>());
  useEffect(() => {
    for (const { key, implementation } of sources) {
      if (prepared.current.has(key)) continue;
      // Marked before the call, so a failed `prepare` is not tried again. The async wrapper turns
      // a direct throw into a rejection too, and one `catch` covers both.
      prepared.current.add(key);
      // Only a head start: the source tells what fails once it is chosen.
      void (async () => implementation.prepare?.())().catch(() => {});
    }
  }, [sources]);
  return sources;
}

interface ReportedScreen {
  description?: string;
  primary?: { label: string; disabled: boolean };
  isBusy: boolean;
  canCancel: boolean;
}

/** What the chosen source shows at the moment, for the frame around it, which draws the button. */
export function useSourceScreenReport() {
  const [screen, setScreen] = useState<ReportedScreen>();
  // Handlers can be new on every render. In state, each report would render the frame again, which
  // would bring the next report, without end.
  const action = useRef<() => void>(undefined);
  const cancel = useRef<() => void>(undefined);
  return {
    screen,
    // Looks the handler up at the moment of the click, and does nothing while there is none.
    runPrimary: () => action.current?.(),
    cancel: () => cancel.current?.(),
    reset: () => setScreen(undefined),
    report: {
      onScreen: setScreen,
      onAction: (run: (() => void) | undefined) => void (action.current = run),
      onCancel: (end: (() => void) | undefined) => void (cancel.current = end),
    },
  };
}

type Report = ReturnType<typeof useSourceScreenReport>['report'];

/** Tells the frame of each change, and always has the newest action at hand. */
function SourceScreenReporter({
  screen,
  report: { onScreen, onAction, onCancel },
}: {
  screen: WorkspaceSourceScreen;
  report: Report;
}) {
  // Taken apart into plain values, so that the effect below compares by content. `screen` itself
  // may be a new object on each render and would set off a report each time.
  const { description, primary, busy } = screen;
  const label = primary?.label;
  const isDisabled = primary?.disabled ?? false;
  const canCancel = screen.cancel !== undefined;
  useEffect(() => {
    onScreen({
      isBusy: busy ?? false,
      canCancel,
      ...(description !== undefined && { description }),
      ...(label !== undefined && { primary: { label, disabled: isDisabled } }),
    });
  }, [onScreen, description, label, isDisabled, busy, canCancel]);
  // Has no dependency list on purpose: a handler closes over the state of the render that made it,
  // so each render has to replace the last one.
  useEffect(() => {
    // The frame's button is disabled a moment later, and a double click may be quicker.
    onAction(busy || isDisabled ? undefined : primary?.onClick);
    onCancel(screen.cancel);
  });
  return null;
}

type Choice = NonNullable<WorkspaceSourceScreen['choice']>;

/** What was chosen so far. Each choice can be taken back. */
const ChoiceBreadcrumb = ({ choices }: { choices: readonly Choice[] }) => (
  <nav aria-label="Choices" className="flex items-center gap-1">
    {choices.map(({ label, icon: Icon, changeLabel, onChange }, index) => (
      <span key={label} className="flex min-w-0 items-center gap-1">
        {index > 0 && <ChevronRight className="size-3 text-muted-foreground" />}
        <Button
          variant="outline"
          size="sm"
          aria-label={changeLabel}
          aria-description={label}
          title={changeLabel}
          onClick={onChange}
        >
          <Icon />
          <span className="truncate">{label}</span>
        </Button>
      </span>
    ))}
  </nav>
);

interface WorkspaceSourceChoiceProps {
  source: WorkspaceSource;
  /**
   * `present` is left out because it is made below, from the source and the report.
   */
  host: Omit<WorkspaceSourceHost, 'present'>;
  report: Report;
  onChangeSource: () => void;
}

/** A chosen source, with the way back to the others. */
export function WorkspaceSourceChoice({ source, host, report, onChangeSource }: WorkspaceSourceChoiceProps) {
  const { Component, icon: SourceIcon } = source.implementation;

  // Reaches the source in two ways: as the children of its component, and through the host
  // context, where `NewFolderForm` picks it up.
  const present = (screen: WorkspaceSourceScreen): ReactNode => {
    const { choice, busy = false, primary, body } = screen;
    // The source comes first and its own choice, if any, second, so a person can step back at
    // either level.
    const choices = [
      { label: source.title, icon: SourceIcon, changeLabel: 'Change how to start', onChange: onChangeSource },
      ...(choice ? [choice] : []),
    ];
    const onSubmit = (event: FormEvent) => {
      event.preventDefault();
      // Enter submits through the hidden button, which is not disabled along with `primary`, so
      // the conditions of the frame's button are checked again here.
      if (primary && !primary.disabled && !busy) primary.onClick();
    };
    return (
      <fieldset disabled={busy} className="grid min-w-0 gap-4">
        <SourceScreenReporter screen={screen} report={report} />
        <ChoiceBreadcrumb choices={choices} />
        <motion.form
          initial={{ opacity: 0, y: 6 }}
          animate={{ opacity: 1, y: 0 }}
          transition={{ duration: 0.22 }}
          onSubmit={onSubmit}
        >
          {body}
          {/* Enter in a field is the frame's button. */}
          <button type="submit" hidden aria-hidden tabIndex={-1} />
        </motion.form>
      </fieldset>
    );
  };

  return (
    <WorkspaceSourceHostContext value={{ ...host, present }}>
      <Component onCreated={host.onCreated} NewFolderForm={NewFolderForm} appearance={host.appearance}>
        {present}
      </Component>
    </WorkspaceSourceHostContext>
  );
}
