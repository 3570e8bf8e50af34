import { useOptionalChatModelSelection } from './modelSelection';

/** The agent tells of local models and their server by id. Answers what puts their names there instead. */
export function useLocalModelNames(): (text: string) => string {
  const source = useOptionalChatModelSelection()?.modelSource;
  if (!source) return (text) => text;
  const names = Object.entries({ ...source.modelNames, [source.providerId]: source.title });
  return (text) => names.reduce((named, [id, name]) => named.replaceAll(id, name), text);
}
