import type { AiProviderAuthMethod } from '@vorn/plugin-core/contracts';
import { useState } from 'react';
import { defaultPromptValues, type FieldProblem, type PromptValues } from '../rules/signInMethods';

/** What a form about a sign-in holds: its answers, and the one thing that is wrong with them. */
export function usePromptValues(method: AiProviderAuthMethod) {
  const [values, setValues] = useState<PromptValues>(() => defaultPromptValues(method.prompts));
  const [problem, setProblem] = useState<FieldProblem>();
  const clearProblem = (field: string) => setProblem((current) => (current?.field === field ? undefined : current));
  const change = (key: string, value: string) => {
    setValues((before) => ({ ...before, [key]: value }));
    clearProblem(key);
  };
  return { values, change, problem, setProblem, clearProblem };
}
