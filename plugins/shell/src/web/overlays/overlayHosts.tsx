import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useContributions, useSdk } from '@vorn/kernel/react';
import { dialogPoint, showToast, takeoverPoint } from '@vorn/plugin-shell/contracts';
import { useEffect, useRef } from 'react';
import { useOpenDialogs, useShellUi, useTakeover } from '../ShellUi';
import { useKeyboardAfterwards } from '../useKeyboardAfterwards';

/** A view that crashed has no button left that would close it, and goes by itself. */
function useCloseCrashed() {
  const sdk = useSdk();
  return (title: string, close: () => void) => {
    close();
    showToast(sdk, { level: 'error', title: `“${title}” stopped working`, description: 'Open it again to continue.' });
  };
}

/** The app-wide dialogs that are open, the last one on top. */
export function DialogHost() {
  const ui = useShellUi();
  const contributions = useContributions(dialogPoint);
  const dialogs = useOpenDialogs();
  const closeCrashed = useCloseCrashed();
  return dialogs.map(({ key, input, layer }) => {
    const contribution = contributions.find((one) => one.key === key);
    const close = () => ui.closeDialog(key);
    return (
      contribution && (
        <ContributionView
          // What opens last lies on top, so a dialog from further below has to open anew.
          key={`${key} ${layer}`}
          contribution={contribution}
          props={{ close, input }}
          onCrash={() => closeCrashed(contribution.metadata.title, close)}
        />
      )
    );
  });
}

interface TakeoverProps {
  contribution: ContributionOf<typeof takeoverPoint>;
  input: unknown;
}

function Takeover({ contribution, input }: TakeoverProps) {
  const ui = useShellUi();
  const { key, metadata } = contribution;
  const region = useRef<HTMLElement>(null);
  const closeCrashed = useCloseCrashed();
  const close = () => ui.closeTakeover();
  useKeyboardAfterwards();
  // The keyboard leaves what is covered now, unless the view has taken it already.
  useEffect(() => {
    const element = region.current;
    // A menu that was open would lie on top. It closes like at any click beside it.
    element?.click();
    if (element && !element.contains(document.activeElement)) element.focus();
  }, []);
  return (
    <section
      ref={region}
      tabIndex={-1}
      aria-label={metadata.title}
      data-takeover={key}
      className="fixed inset-0 z-45 overflow-hidden bg-background outline-hidden"
    >
      <div className="pointer-events-none absolute inset-x-0 top-0 h-(--title-bar-height) [app-region:drag]" />
      <ContributionView
        contribution={contribution}
        props={{ close, input }}
        onCrash={() => closeCrashed(metadata.title, close)}
      />
    </section>
  );
}

/** What covers the whole window, over the frame and under dialogs. */
export function TakeoverLayer() {
  const ui = useShellUi();
  const contributions = useContributions(takeoverPoint);
  const takeover = useTakeover();
  const contribution = contributions.find(({ key }) => key === takeover?.key);
  const isGone = takeover !== undefined && !contribution;
  useEffect(() => {
    if (isGone) ui.closeTakeover();
  }, [isGone, ui]);
  return contribution && <Takeover key={contribution.key} contribution={contribution} input={takeover?.input} />;
}
