import { KernelProvider, useKernel } from '@vorn/kernel/react';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import type { ComponentType } from 'react';

/** The component acting with this plugin's rights, for use in the views of other plugins. */
export function AsWorkSessions<Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> {
  const Wrapped = (props: Props) => (
    <KernelProvider kernel={useKernel()} as={workSessionsPlugin.manifest.id}>
      <Inner {...props} />
    </KernelProvider>
  );
  Wrapped.displayName = `AsWorkSessions(${Inner.displayName ?? Inner.name})`;
  return Wrapped;
}
