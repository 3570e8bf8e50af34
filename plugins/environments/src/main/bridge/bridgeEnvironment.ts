export interface BridgeTelemetry {
  enabled: boolean;
  /** The name under which events are collected. */
  env?: string | undefined;
  machineId?: string | undefined;
}

const TELEMETRY_VARIABLES = new Set([
  'BRIDGE_TELEMETRY_ENABLED',
  'BRIDGE_TELEMETRY_ENV',
  'BRIDGE_TELEMETRY_MACHINE_ID',
]);

/** What the bridge is started with. Whether it may collect data is said here alone, whatever the program inherited. */
export function bridgeEnvironment(
  inherited: NodeJS.ProcessEnv,
  extra: Readonly<Record<string, string>>,
  { enabled, env, machineId }: BridgeTelemetry,
): NodeJS.ProcessEnv {
  const kept = Object.entries(inherited).filter(([name]) => !TELEMETRY_VARIABLES.has(name.toUpperCase()));
  return {
    ...Object.fromEntries(kept),
    ...extra,
    BRIDGE_PROTECT_STDIO: '1',
    BRIDGE_TELEMETRY_ENABLED: enabled ? '1' : '0',
    ...(env && { BRIDGE_TELEMETRY_ENV: env }),
    ...(enabled && machineId && { BRIDGE_TELEMETRY_MACHINE_ID: machineId }),
  };
}
