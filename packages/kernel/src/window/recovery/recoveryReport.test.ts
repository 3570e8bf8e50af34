import { expect, it } from 'vitest';
import type { PluginState } from '../../builtin/plugins';
import { recoveryReport, type RecoveryFacts } from './recoveryReport';

const plugin = (displayName: string, state: PluginState) => ({ displayName, version: '1.0.0', state });
const facts = (changes: Partial<RecoveryFacts> = {}): RecoveryFacts => ({
  reason: 'no-root',
  app: { phase: 'ready', safeMode: false, version: '1.2.3', platform: 'linux', rendererOrigins: [] },
  plugins: { plugins: {}, issues: [], disabled: [] },
  services: { services: {} },
  windowIssues: [],
  ...changes,
});

it('names what runs and what does not', () => {
  const service = { pluginId: 'a.x', title: 'S', kind: 'daemon' as const, restarts: 0 };
  const report = recoveryReport(
    facts({
      plugins: {
        plugins: {
          'a.x': plugin('Files', 'active'),
          'a.y': plugin('Git', 'active'),
          'a.z': plugin('Board', 'disabled'),
        },
        issues: [],
        disabled: ['a.z', 'a.gone'],
      },
      services: { services: { s: { ...service, status: 'ready' }, t: { ...service, status: 'failed' } } },
    }),
  );
  expect(report).toMatchObject({
    situation: 'healthy',
    description: "The kernel and its plugins started, but none of them provides the app's interface.",
    status: [
      'Kernel 1.2.3 on Linux',
      '2 plugins started: Files, Git',
      '1 service running',
      '2 plugins turned off: Board, a.gone',
    ],
  });
});

it('lists a fault that both processes found once, in its first place', () => {
  const issue = { severity: 'error' as const, code: 'c', message: 'Broke.', pluginId: 'a.x' };
  const warning = { ...issue, severity: 'warning' as const, message: 'Slow.' };
  const report = recoveryReport(
    facts({
      plugins: { plugins: {}, issues: [issue, warning], disabled: [] },
      windowIssues: [{ ...issue, pluginId: undefined }, issue],
    }),
  );
  expect(report).toMatchObject({ situation: 'problems', problems: ['a.x: Broke.', 'Broke.'] });
});

it('tells an empty start, safe mode and a missing view apart', () => {
  const safe = facts();
  if (safe.app) safe.app.safeMode = true;
  expect(recoveryReport(facts()).description).toContain('no plugins are installed yet');
  expect(recoveryReport(safe).situation).toBe('safe-mode');
  expect(recoveryReport({ ...safe, reason: 'missing-view' }).situation).toBe('missing-view');
});
