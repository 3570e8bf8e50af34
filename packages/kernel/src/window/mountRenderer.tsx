import { StrictMode } from 'react';
import type { Root } from 'react-dom/client';
import { BootFailureScreen } from './BootFailureScreen';
import type { BootedWindow } from './bootRenderer';

export interface MountOptions {
  boot: () => Promise<Pick<BootedWindow, 'App'>>;
  /** Told when the window could not start. */
  onBootError?: (error: unknown) => void;
  reload?: () => void;
}

/** Starts the window and shows it, or what kept it from starting. */
export async function mountRenderer(
  root: Pick<Root, 'render'>,
  { boot, onBootError, reload = () => location.reload() }: MountOptions,
): Promise<void> {
  try {
    const { App } = await boot();
    root.render(
      <StrictMode>
        <App />
      </StrictMode>,
    );
  } catch (error) {
    console.error('The renderer kernel failed to start', error);
    onBootError?.(error);
    root.render(<BootFailureScreen error={error} onReload={reload} />);
  }
}
