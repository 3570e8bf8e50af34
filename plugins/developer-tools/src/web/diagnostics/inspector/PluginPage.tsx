/*
 * Renders the page of an owner, which is either the kernel or a plugin. It joins the window's
 * kernel with the app and plugin states from domain objects, and leaves the rows to the describe
 * functions.
 */
import { kernelAppObject, KERNEL_OWNER, kernelPluginsObject, type PluginIssue } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { describeKernel, describePlugin } from '../describe/owners';
import { Code, StatusBadge } from '../kit/rows';
import { useKernelChanges } from '../kit/useKernelChanges';
import { EntityFrame, Missing } from './EntityFrame';

export interface OwnerContext {
  issues: readonly PluginIssue[];
  /** The plugins that are turned off for the next start. */
  turnedOff: ReadonlySet<string>;
}

/**
 * Without a version the separator goes too, leaving just the id.
 */
const Subtitle = ({ id, version }: { id: string; version: string | undefined }) => (
  <>
    <Code>{id}</Code>
    {version !== undefined && ` · ${version}`}
  </>
);

/** A plugin, or the kernel itself. */
export function PluginPage({ id, issues, turnedOff }: OwnerContext & { id: string }) {
  const kernel = useKernelChanges();
  // Both states can be undefined, hence the optional reads below: the kernel page then shows
  // neither version nor phase.
  const app = useDomainState(kernelAppObject, (state) => state);
  const plugins = useDomainState(kernelPluginsObject, (state) => state.plugins);
  // Handled before the manifest lookup, which is meant for plugins. The hooks stay above this
  // branch so that their order does not depend on the id.
  if (id === KERNEL_OWNER) {
    return (
      <EntityFrame
        kind="owner"
        id={id}
        title="Kernel"
        subtitle={<Subtitle id={id} version={app?.version} />}
        status={app && <StatusBadge status={app.phase} />}
        description="The product-agnostic plugin runtime: the extension points, domain objects, object types and context keys every plugin can use."
        items={describeKernel(kernel, issues)}
      />
    );
  }
  const manifest = kernel.manifest(id);
  if (!manifest) return <Missing noun="plugin" id={id} />;
  // The state from the domain object takes precedence, and the window's own fills in when that has
  // no entry for the plugin. If neither knows it, the badge is left out.
  const state = plugins?.[id]?.state ?? kernel.pluginState(id);
  return (
    <EntityFrame
      kind="owner"
      id={id}
      title={manifest.displayName}
      subtitle={<Subtitle id={id} version={manifest.version} />}
      status={state && <StatusBadge status={state} />}
      {...describePlugin(kernel, id, { issues, turnedOff })}
    />
  );
}
