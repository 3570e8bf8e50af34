import type { Endpoint } from '@vorn/agent-client';

/** Served only when VORN_AGENT_DEBUG is set, for tests that have the agent in a process of its own. */
export const debugEndpoints = {
  debug: {
    environment: { verb: 'GET', path: '/debug/environment', fields: {} },
    planFaults: { verb: 'POST', path: '/debug/faults', fields: { body: ['faults'] } },
    cutStreams: { verb: 'POST', path: '/debug/cut-streams', fields: {} },
    fillSession: { verb: 'POST', path: '/debug/fill-session', fields: { body: ['sessionID', 'count'] } },
  },
} satisfies Record<string, Record<string, Endpoint>>;
