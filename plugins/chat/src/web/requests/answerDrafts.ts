const KEY = 'vorn.chat.answer-drafts:v1';
const MAX_DRAFTS = 20;

type Draft = [questionId: string, answers: string[][]];

function readAll(): Draft[] {
  try {
    const value: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(value) ? (value as Draft[]) : [];
  } catch {
    return [];
  }
}

/** What was chosen and typed so far, by question of the request; also in another window. */
export const readAnswerDraft = (questionId: string): string[][] =>
  readAll().find(([id]) => id === questionId)?.[1] ?? [];

export function keepAnswerDraft(questionId: string, answers: string[][]): void {
  const others = readAll().filter(([id]) => id !== questionId);
  try {
    localStorage.setItem(KEY, JSON.stringify([...others, [questionId, answers]].slice(-MAX_DRAFTS)));
  } catch {
    // Without room the answer is only in its field.
  }
}
