/*
 * Connects the debug endpoints to the running services that are handed in. One handler returns the
 * environment; the others act on a service at once and answer `true`.
 */
import { z } from 'zod';
import type { EventHub } from '../events/EventHub';
import type { EventStreams } from '../events/EventStreams';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Sessions } from '../sessions/Sessions';
import type { Faults } from './Faults';
import { fillSession } from './fillSession';

type Services = {
  environment: NodeJS.ProcessEnv;
  faults: Faults;
  streams: EventStreams;
  sessions: Sessions;
  events: EventHub;
};

export function debugRoutes({ environment, faults, streams, sessions, events }: Services): Routes {
  // Unknown keys are refused, so a misspelt field fails here and does not plan a fault that lacks
  // it.
  const fault = z.strictObject({
    endpoint: z.string(),
    status: z.int().optional(),
    body: z.record(z.string(), z.unknown()).optional(),
    delay: z.number().optional(),
    held: z.boolean().optional(),
    times: z.int().optional(),
  });
  return {
    'debug.environment': route({}, () => environment),
    'debug.planFaults': route({ faults: z.array(fault) }, (planned) => {
      // This replaces the whole plan and releases the calls held so far, so an empty list ends all
      // faults.
      faults.plan(planned.faults);
      return true;
    }),
    'debug.cutStreams': route({}, () => {
      streams.cut();
      return true;
    }),
    'debug.fillSession': route({ sessionID: z.string(), count: z.int().min(1) }, ({ sessionID, count }) => {
      fillSession(sessionID, count, sessions, events);
      return true;
    }),
  };
}
