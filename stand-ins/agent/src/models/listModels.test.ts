/*
 * Pins the context size assumed from a model's name alone, including names with a router's prefix,
 * a date or a fine-tuning label around them.
 */
import { expect, test } from 'vitest';
import { usualContextOf } from './listModels';

test.each([
  [272_000, ['gpt-5', 'gpt-5.5-2026-04-23', 'gpt-5.1-codex-mini', 'gpt-6-pro', 'openai/gpt-5-nano']],
  [272_000, ['ft:gpt-5.1-2025-11-13:acme:our-chat:Ab3']],
  [128_000, ['gpt-5-chat-latest', 'openai/gpt-5.2-chat', 'gpt-4.1', 'gpt-35-turbo', 'gpt-oss-120b', 'o3']],
])('where nobody tells, %i tokens are expected of %j', (context, models) => {
  expect(models.map(usualContextOf)).toEqual(models.map(() => context));
});
