/*
 * Shows a prepared MCP configuration as a warning with labelled fields. The kind of the preview
 * picks the warning text and decides which fields there are; the values come ready from the
 * builder, which has already masked secrets, and are only joined to text here.
 */
import { CommandText } from '@vorn/ui';
import { Notice } from '../Notice';
import type { McpConfigPreview as Preview, NamedValue } from './buildMcpConfigPreview';

/**
 * Keyed by kind, so a new kind of preview does not compile until it has a text.
 */
const TRUST_TEXTS: Record<Preview['kind'], { title: string; description: string }> = {
  local: {
    title: 'This MCP is started via a command on your computer',
    description:
      'Vorn starts it with your user’s permissions, so it can access your files and network. Only install it if you trust the source.',
  },
  remote: {
    title: 'This MCP connects to an external server',
    description:
      'Vorn sends this server your requests and whatever its tools are given, which can include your code and files. Only install it if you trust the source.',
  },
  raw: {
    title: 'This MCP adds custom configuration',
    description: 'Vorn adds this to its MCP settings. Only install it if you trust the source.',
  },
};

/**
 * The label is also the React key, so it must be unique within one preview.
 */
type PreviewField = [label: string, text: string];

function fieldsOf(preview: Preview): PreviewField[] {
  // Returned before the filter below, so a raw configuration keeps its field even when its text is
  // empty.
  if (preview.kind === 'raw') return [['Configuration', preview.text]];
  // One pair per line: MODE and a b become MODE=a b. The line breaks show because the field
  // preserves white space.
  const lines = (values: readonly NamedValue[], separator: string) =>
    values.map(([name, value]) => name + separator + value).join('\n');
  const fields: PreviewField[] =
    preview.kind === 'local'
      ? [
          ['Command', preview.commandLine],
          ['Environment', lines(preview.environment, '=')],
        ]
      : [
          ['Address', preview.url],
          ['Headers', lines(preview.headers, ': ')],
        ];
  // A server without environment or headers gives an empty text, and its heading is dropped with
  // it.
  return fields.filter(([, text]) => text !== '');
}

/** What would run or be contacted, whole, with what that means for the person. */
export const McpConfigPreview = ({ preview }: { preview: Preview }) => (
  <Notice tone="warning" {...TRUST_TEXTS[preview.kind]} data-qa-id="marketplace-config-preview">
    <dl className="grid gap-2.5 rounded-md bg-popover px-3 py-2.5">
      {fieldsOf(preview).map(([label, text]) => (
        <div key={label} className="grid gap-1">
          <dt className="text-xs text-muted-foreground">{label}</dt>
          <dd className="font-mono text-xs leading-[1.5] wrap-anywhere whitespace-pre-wrap text-foreground">
            <CommandText>{text}</CommandText>
          </dd>
        </div>
      ))}
    </dl>
  </Notice>
);
