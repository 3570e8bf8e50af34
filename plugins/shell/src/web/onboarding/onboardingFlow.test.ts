/*
 * Checks which step the first run shows, how far the dot grid's pixel ratio is cut, and how long
 * the typing animation runs. The flow tests use fake steps whose clauses are plain strings, and
 * look up the required step first because the flow takes it as an input.
 */
import { describe, expect, it } from 'vitest';
import { dotGridSettings, pixelRatioFor } from './dot-grid/dotGridSettings';
import { findRequiredStep, type OnboardingStep, onboardingFlow } from './onboardingFlow';
import { TYPING_SCRIPT } from './steps/showcaseModels';

const step = (key: string, metadata: object = {}) => ({ key, metadata: { label: key, ...metadata } }) as OnboardingStep;
const steps = [step('terms', { required: 'unaccepted' }), step('account'), step('folder', { showWhen: 'hasNone' })];

describe('the steps of the first run', () => {
  // A clause holds when it is named in truths or is undefined, so 'account' shows by default. The
  // fields of more are spread last and replace the defaults.
  const flow = (more: Partial<Parameters<typeof onboardingFlow>[0]>, ...truths: string[]) => {
    const holds = (clause: unknown) => clause === undefined || truths.includes(clause as string);
    const required = findRequiredStep(steps, holds);
    const input = { steps, required, isDue: true, holds, rememberedKeys: undefined, selectedKey: undefined, ...more };
    const { visible, current, index } = onboardingFlow(input);
    return { visible: visible.map(({ key }) => key), current: current?.key, index };
  };

  it('shows what must be done before anything else, also long after the first run', () => {
    expect(flow({ selectedKey: 'account' }, 'unaccepted')).toMatchObject({ current: 'terms' });
    expect(flow({ isDue: false, rememberedKeys: ['account'] }, 'unaccepted')).toMatchObject({ current: 'terms' });
    expect(flow({ isDue: false }).current).toBeUndefined();
  });

  it('keeps a step whose reason went away while the person was at it', () => {
    const rememberedKeys = ['account', 'folder'];
    // The clause 'hasNone' does not hold here, yet 'folder' stays at index 1, since remembered
    // keys take the place of the clauses.
    expect(flow({ rememberedKeys, selectedKey: 'folder' })).toMatchObject({ current: 'folder', index: 1 });
    expect(flow({}).visible).toEqual(['terms', 'account']);
  });
});

it('never draws more dots than a large screen can bear', () => {
  expect(pixelRatioFor(1280, 860, 1)).toBe(1);
  expect(pixelRatioFor(1000, 800, 3)).toBe(2);
  const ratio = pixelRatioFor(3840, 2160, 2);
  // A precision of -2 lets the product miss the limit by less than 50 pixels.
  expect(3840 * 2160 * ratio ** 2).toBeCloseTo(dotGridSettings.maxPixelCount, -2);
});

it('types the names of the models and takes them back', () => {
  expect(TYPING_SCRIPT).toHaveLength(16);
  // 'cl' takes 3155 ms in 4 frames, 'gpt' and 'gem' 3310 ms in 6 frames each.
  expect(TYPING_SCRIPT.reduce((sum, { holdMs }) => sum + holdMs, 0)).toBe(9775);
});
