import type { Question } from '@vorn/agent-client';

export const questionFieldName = (index: number): string => `question-${index}`;

/** The questions as the questionnaire knows them. */
export const questionnaireItems = (questions: readonly Question[]) =>
  questions.map(({ options }, index) => ({
    name: questionFieldName(index),
    required: true,
    choices: options.map(({ label }) => ({ value: label })),
  }));

/** For each question what was chosen or typed for it, as it stands there. Blanks are no answer. */
export function collectAnswers(questions: readonly Pick<Question, 'multiple'>[], form: FormData): string[][] {
  return questions.map(({ multiple }, index) => {
    const values = form.getAll(questionFieldName(index));
    const counted = multiple ? values : values.slice(0, 1);
    return counted.flatMap((value) => (typeof value === 'string' && value.trim() ? [value] : []));
  });
}

/** The answer that is none of the options. */
export const ownWords = (options: Question['options'], answers: readonly string[] = []): string =>
  answers.find((answer) => !options.some(({ label }) => label === answer)) ?? '';
