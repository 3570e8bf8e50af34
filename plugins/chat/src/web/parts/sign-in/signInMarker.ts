import { SIGN_IN_DECLINED_MARKER, SIGN_IN_REQUIRED_MARKER, toolOutputText } from '@vorn/plugin-core/contracts';

interface CallResult {
  toolName: string;
  result?: unknown;
  isError?: boolean | undefined;
}

/** Whether a desktop tool refused a call because nobody is signed in, and whether the person had declined to. */
export function signInMarkerOf({ toolName, result, isError }: CallResult): 'required' | 'declined' | undefined {
  if (isError !== true || !toolName.startsWith('zudovuz_')) return undefined;
  const text = toolOutputText(result);
  if (text.includes(SIGN_IN_REQUIRED_MARKER)) return 'required';
  return text.includes(SIGN_IN_DECLINED_MARKER) ? 'declined' : undefined;
}
