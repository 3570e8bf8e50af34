/*
 * Lists the plugins as rows that open, each with a switch in front. PluginsTab sorts the published
 * plugins by display name and passes its own props on through PluginRow to PluginDetails, which
 * builds a plugin's description only while its row is open.
 */
import { kernelPluginsObject, type PluginState } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { Switch, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { describePlugin } from '../describe/owners';
import type { OwnerContext } from '../inspector/PluginPage';
import { byName } from '../kit/byName';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { Code, ExpandableRow, StatusBadge } from '../kit/rows';
import { TrailScope } from '../kit/trail';
import { useAction } from '../kit/useAction';
import { useKernelChanges } from '../kit/useKernelChanges';
import { lockedPlugins } from './pluginChanges';

interface PluginSwitchProps {
  pluginId: string;
  displayName: string;
  enabled: boolean;
  locked: boolean;
}

/**
 * The position comes from the enabled prop, so the switch moves once turnedOff changes and not by
 * the click itself. If the call fails, the failure is logged and the switch stays where it was.
 */
function PluginSwitch({ pluginId, displayName, enabled, locked }: PluginSwitchProps) {
  const plugins = useDomainObject(kernelPluginsObject);
  const run = useAction();
  const control = (
    <Switch
      size="sm"
      aria-label={`Enable ${displayName}`}
      data-qa-id={`diagnostics-plugin-enabled-${pluginId}`}
      checked={enabled}
      disabled={locked || !plugins}
      onCheckedChange={(next) =>
        run(
          `Could not turn ${pluginId} ${next ? 'on' : 'off'}`,
          plugins?.methods.setEnabled({ pluginId, enabled: next }),
        )
      }
    />
  );
  // A disabled control may not fire the pointer events a tooltip waits for, so the span around it
  // is the trigger.
  if (!locked) return control;
  return (
    <Tooltip>
      <TooltipTrigger render={<span className="flex" />}>{control}</TooltipTrigger>
      <TooltipContent>Diagnostics needs this plugin</TooltipContent>
    </Tooltip>
  );
}

interface PluginRowProps extends OwnerContext {
  pluginId: string;
  plugin: { displayName: string; version: string; state: PluginState };
  locked: boolean;
}

/**
 * A component of its own, because ExpandableRow calls details() only while the row is open: a hook
 * called directly in that function would change the order of hooks on opening.
 */
function PluginDetails({ pluginId, issues, turnedOff }: OwnerContext & { pluginId: string }) {
  const kernel = useKernelChanges();
  return (
    <DetailList
      qaId={`diagnostics-plugin-details-${pluginId}`}
      {...describePlugin(kernel, pluginId, { issues, turnedOff })}
    />
  );
}

/**
 * What remains in context is the OwnerContext, so a field added to that type reaches PluginDetails
 * without a change here. The trail starts at this plugin, so a link to another entity in the
 * details leads to a trail of two: the plugin, then the target.
 */
function PluginRow({ pluginId, plugin: { displayName, version, state }, locked, ...context }: PluginRowProps) {
  return (
    <ExpandableRow
      name={pluginId}
      qaId={`diagnostics-plugin-${pluginId}`}
      template="narrow"
      columns={[displayName, <Code key="id">{pluginId}</Code>, version]}
      status={<StatusBadge status={state} />}
      leading={<PluginSwitch {...{ pluginId, displayName, locked }} enabled={!context.turnedOff.has(pluginId)} />}
      details={() => (
        <TrailScope trail={[{ kind: 'owner', id: pluginId }]}>
          <PluginDetails pluginId={pluginId} {...context} />
        </TrailScope>
      )}
    />
  );
}

export function PluginsTab(context: OwnerContext) {
  // Worked out once for the whole list; each row receives just its own answer.
  const locked = lockedPlugins(useKernelChanges());
  // Undefined until the state arrives, which draws an empty section.
  const plugins = useDomainState(kernelPluginsObject, (state) => state.plugins) ?? {};
  return (
    <DiagnosticsSection qaId="diagnostics-plugins">
      {byName(Object.entries(plugins), ([, { displayName }]) => displayName).map(([pluginId, plugin]) => (
        <PluginRow key={pluginId} {...{ pluginId, plugin }} locked={locked.has(pluginId)} {...context} />
      ))}
    </DiagnosticsSection>
  );
}
