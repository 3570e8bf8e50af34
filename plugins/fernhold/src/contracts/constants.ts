export const FERNHOLD_LINKED_ACCOUNT = 'fernhold';
export const FERNHOLD_MODEL_CATALOG = 'fernhold-models';

export const FERNHOLD_TELEMETRY_EVENTS = {
  loggedIn: 'fernhold-logged-in',
  loggedOut: 'fernhold-logged-out',
} as const;
