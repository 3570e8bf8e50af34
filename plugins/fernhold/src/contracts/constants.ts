/**
 * Gives the ids that the plugin manifest registers its contributions under.
 */
export const FERNHOLD_LINKED_ACCOUNT = 'fernhold' as const;
export const FERNHOLD_MODEL_CATALOG = 'fernhold-models' as const;

export const FERNHOLD_TELEMETRY_EVENTS = {
  loggedIn: 'fernhold-logged-in',
  loggedOut: 'fernhold-logged-out',
} as const;
