/*
 * Checks which label wins when a status meets a pending action. The installing label stays even
 * during a retry; otherwise the action decides, so a stopped server that is being started already
 * reads as starting and counts as switched on.
 */
import { expect, test } from 'vitest';
import type { ModelServerStatus } from '../../contracts';
import { describeServerStatus, type PendingAction } from './describeServerStatus';

test.each<[ModelServerStatus, PendingAction | undefined, string, boolean]>([
  [{ status: 'preparing-runtime' }, 'retrying', 'Installing llama.cpp…', true],
  [{ status: 'error', message: 'No.' }, undefined, 'Error', true],
  [{ status: 'error', message: 'No.' }, 'retrying', 'Starting…', true],
  [{ status: 'disconnected' }, undefined, 'Stopped', false],
  [{ status: 'disconnected' }, 'starting', 'Starting…', true],
  [{ status: 'idle' }, 'stopping', 'Stopping…', true],
])('%j with %s under way reads %s', (status, pendingAction, label, checked) => {
  const known = { status, pendingAction, isPending: false, hasFailed: false };
  expect(describeServerStatus(known)).toMatchObject({ label, checked });
});
