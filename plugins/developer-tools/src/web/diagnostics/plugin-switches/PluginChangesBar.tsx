/*
 * Offers to turn all plugins on or off at once and to restart the program. The buttons send their
 * calls through useAction and keep no state: what they show follows the two props, so a call that
 * fails is logged and leaves them as they were.
 */
import { kernelAppObject, kernelPluginsObject, type StateOf } from '@vorn/kernel';
import { useDomainObject, useKernel } from '@vorn/kernel/react';
import { Button, SettingRow } from '@vorn/ui';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { useAction } from '../kit/useAction';
import { isRestartPending, lockedPlugins } from './pluginChanges';

interface PluginChangesBarProps {
  plugins: StateOf<typeof kernelPluginsObject>['plugins'];
  /**
   * Ids of the plugins chosen to be off. Until a restart, this can differ from what is running.
   */
  turnedOff: ReadonlySet<string>;
}

/** Turns all plugins on or off, and restarts the program once that makes a difference. */
export function PluginChangesBar({ plugins, turnedOff }: PluginChangesBarProps) {
  const locked = lockedPlugins(useKernel());
  const app = useDomainObject(kernelAppObject);
  const control = useDomainObject(kernelPluginsObject);
  const run = useAction();
  const isPending = isRestartPending(plugins, turnedOff);
  // Locked plugins are left out, so "Disable all" doesn't send them: of a, b and c with b locked,
  // it sends a and c. With no free plugin, every() is true of the empty list and the button stays
  // disabled.
  const free = Object.keys(plugins)
    .filter((id) => !locked.has(id))
    .sort();
  // Takes the full list of plugins to be off, not an addition to it, which is why "Enable all"
  // passes an empty one. Without control the call is undefined, and run passes over it.
  const turnOff = (pluginIds: string[]) =>
    run('Could not change which plugins are turned off', control?.methods.setDisabled({ pluginIds }));
  return (
    <DiagnosticsSection qaId="diagnostics-plugin-changes">
      <SettingRow
        title="Plugin changes apply on restart"
        description={
          isPending
            ? 'Restart Vorn Zudovuz to start or stop the plugins you turned on or off.'
            : 'Plugins you turn on or off start or stop when Vorn Zudovuz restarts.'
        }
      >
        <Button
          variant="outline"
          size="sm"
          data-qa-id="diagnostics-enable-all"
          disabled={!control || turnedOff.size === 0}
          onClick={() => turnOff([])}
        >
          Enable all
        </Button>
        <Button
          variant="outline"
          size="sm"
          data-qa-id="diagnostics-disable-all"
          disabled={!control || free.every((id) => turnedOff.has(id))}
          onClick={() => turnOff(free)}
        >
          Disable all
        </Button>
        <Button
          size="sm"
          data-qa-id="diagnostics-restart"
          disabled={!app || !isPending}
          onClick={() => run('Could not restart', app?.methods.relaunch({ safeMode: false }))}
        >
          Restart
        </Button>
      </SettingRow>
    </DiagnosticsSection>
  );
}
