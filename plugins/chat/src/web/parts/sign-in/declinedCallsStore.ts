import { storedValue } from '@vorn/kernel/react';
import { z } from 'zod';

const MAX_CALLS = 200;
const Calls = z.array(z.unknown()).transform((list) => list.filter((item) => typeof item === 'string'));

const declinedCalls = storedValue('vorn.chat.tool-sign-in.declined-calls', Calls, []);
/** An earlier version's, which is only read. */
const earlierCalls = storedValue('vorn-ui.agent-tool-sign-in.declined-calls', Calls, []);

/** The calls for which the person chose not to sign in, so that they are not asked again. */
export const declinedCallsStore = {
  has: (callId: string): boolean => [...declinedCalls.get(), ...earlierCalls.get()].includes(callId),
  add: (callId: string): void =>
    declinedCalls.set((calls) => (calls.includes(callId) ? calls : [...calls, callId].slice(-MAX_CALLS))),
};
