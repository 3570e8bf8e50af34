/** The field for the person's own words, where the question that shows has one. */
export const findFreeAnswer = (request: Element | null) =>
  request?.querySelector<HTMLElement>(
    '[data-slot="questionnaire-item"]:not([hidden]) [data-slot="questionnaire-input"]',
  );
