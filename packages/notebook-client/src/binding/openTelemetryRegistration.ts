import { encodeFrame } from '../protocol/frames';
import { greet } from './greet';

export interface TelemetryRegistration {
  updatePermission(allowed: boolean): Promise<void>;
  close(): Promise<void>;
}

/** Tells the daemon whether it may send telemetry, for as long as the registration is open. */
export async function openTelemetryRegistration({
  socketPath,
  ...registration
}: {
  socketPath: string;
  hostId: string;
  source: string;
  allowed: boolean;
}): Promise<TelemetryRegistration> {
  const { socket } = await greet(socketPath, { type: 'telemetry', ...registration });
  return {
    updatePermission: async (allowed) => socket.send(encodeFrame({ allowed })),
    close: async () => socket.close(),
  };
}
