/** They name their models, and do not tell what these keep in mind. */
const SILENT = new Set(['openai', 'deepseek', 'xai', 'gateway']);

/** The list of a provider's models, in its own form. */
export function listModels(provider: string, models: Record<string, number>): object {
  const entries = Object.entries(models);
  if (provider === 'google') {
    return {
      models: entries.map(([id, context]) => ({
        name: `models/${id}`,
        displayName: id,
        inputTokenLimit: context,
        outputTokenLimit: 65_536,
        supportedGenerationMethods: ['generateContent', 'countTokens'],
      })),
    };
  }
  // All models fit on one page, so has_more is false. Without models both ids are undefined, and
  // JSON leaves them out.
  if (provider === 'anthropic') {
    const created = '2026-01-01T00:00:00Z';
    const data = entries.map(([id, context]) => ({
      type: 'model',
      id,
      display_name: id,
      created_at: created,
      max_input_tokens: context,
      max_tokens: 64_000,
    }));
    return { data, has_more: false, first_id: data[0]?.id, last_id: data.at(-1)?.id };
  }
  // Mistral names the context length differently from the others, and the silent providers leave
  // the field out altogether. The condition must stand inside the spread: a field set to undefined
  // would still be a key of the object.
  const data = entries.map(([id, context_length]) => ({
    id,
    object: 'model',
    created: 1,
    owned_by: provider,
    ...(!SILENT.has(provider) && {
      [provider === 'mistral' ? 'max_context_length' : 'context_length']: context_length,
    }),
  }));
  return { object: 'list', data };
}
