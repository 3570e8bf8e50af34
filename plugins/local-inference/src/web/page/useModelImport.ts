/*
 * Opens a file input through a ref that the caller attaches, turns the chosen file into a path and
 * hands that path to the addModel mutation. One problem text covers both the checks made here and
 * a failed mutation, with the former taking precedence.
 */
import { useTrackEvent } from '@vorn/kernel/react';
import { useRef, useState } from 'react';
import { LOCAL_INFERENCE_TELEMETRY_EVENTS } from '../../contracts';
import { useLocalInferenceMutation } from '../client/localInferenceQueries';
import { usePathForFile } from '../client/windowHooks';

/** Adds GGUF files that the person chooses. */
export function useModelImport() {
  const picker = useRef<HTMLInputElement>(null);
  const [problem, setProblem] = useState<string>();
  const add = useLocalInferenceMutation('addModel', ['listModels', 'status']);
  const pathForFile = usePathForFile();
  const track = useTrackEvent();

  const forgetProblems = () => {
    setProblem(undefined);
    add.reset();
  };
  const importFile = (file: File | undefined) => {
    if (!file || add.isPending) return;
    if (!file.name.toLowerCase().endsWith('.gguf')) return setProblem('Only GGUF model files can be added.');
    const path = pathForFile(file);
    if (path === null) return setProblem('The selected file could not be resolved.');
    // A problem found by an earlier check would otherwise go on hiding the error of this attempt,
    // because it is read first.
    forgetProblems();
    add.mutate(
      { path },
      { onSuccess: () => track(LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstalled, { source: 'import' }) },
    );
  };
  return {
    picker,
    isImporting: add.isPending,
    problem: problem ?? add.error?.message,
    choose() {
      forgetProblems();
      picker.current?.click();
    },
    importFile,
  };
}
