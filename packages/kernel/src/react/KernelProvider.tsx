import { createContext, useContext, type ReactNode } from 'react';
import type { PluginSdk } from '../sdk/types';
import type { RendererKernel } from '../window/RendererKernel';

const KernelContext = createContext<RendererKernel | undefined>(undefined);
const SdkContext = createContext<PluginSdk | undefined>(undefined);

interface KernelProviderProps {
  kernel: RendererKernel;
  /** The plugin whose SDK the children use; else they use the kernel's own. */
  as?: string;
  children?: ReactNode;
}

export function KernelProvider({ kernel, as, children }: KernelProviderProps) {
  return (
    <KernelContext value={kernel}>
      <SdkProvider sdk={as === undefined ? kernel.kernelSdk : kernel.sdkFor(as)}>{children}</SdkProvider>
    </KernelContext>
  );
}

export function SdkProvider({ sdk, children }: { sdk: PluginSdk; children?: ReactNode }) {
  return <SdkContext value={sdk}>{children}</SdkContext>;
}

export function useKernel(): RendererKernel {
  const kernel = useContext(KernelContext);
  if (!kernel) throw new Error('useKernel must be used inside <KernelProvider>.');
  return kernel;
}

/** The SDK of the code that is being rendered: a contribution's, a plugin's or the kernel's own. */
export function useSdk(): PluginSdk {
  const sdk = useContext(SdkContext);
  if (!sdk) throw new Error('useSdk must be used inside <KernelProvider>.');
  return sdk;
}
