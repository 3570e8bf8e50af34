import { ContributionView, useContributions } from '@vorn/kernel/react';
import { dialogPoint, takeoverPoint } from '@vorn/plugin-shell/contracts';
import { useEffect } from 'react';
import { useShellState, useShellUi } from '../frame/ShellUi';

/** The app-wide dialogs that are open, the last one on top. */
export function DialogHost() {
  const ui = useShellUi();
  const contributions = useContributions(dialogPoint);
  const dialogs = useShellState((state) => state.dialogs);
  return dialogs.map(({ key, input }) => {
    const contribution = contributions.find((one) => one.key === key);
    const props = { close: () => ui.closeDialog(key), input };
    return contribution && <ContributionView key={key} contribution={contribution} props={props} />;
  });
}

/** What covers the whole window, over the frame and under dialogs. */
export function TakeoverLayer() {
  const ui = useShellUi();
  const contributions = useContributions(takeoverPoint);
  const takeover = useShellState((state) => state.takeover);
  const contribution = contributions.find(({ key }) => key === takeover?.key);
  const isGone = takeover !== undefined && !contribution;
  useEffect(() => {
    if (isGone) ui.closeTakeover();
  }, [isGone, ui]);
  if (!takeover || !contribution) return null;
  const { key } = contribution;
  return (
    <section
      aria-label={contribution.metadata.title}
      data-takeover={key}
      className="fixed inset-0 z-45 overflow-hidden bg-background"
    >
      <div className="absolute inset-x-0 top-0 h-(--title-bar-height) [app-region:drag]" />
      <ContributionView
        key={key}
        contribution={contribution}
        props={{ close: () => ui.closeTakeover(), input: takeover.input }}
      />
    </section>
  );
}
