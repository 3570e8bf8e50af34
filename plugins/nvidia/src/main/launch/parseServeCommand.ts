export type CommandFlag = readonly [name: string, value: string];

/** The short names that recipes use. */
const LONG_NAMES: Readonly<Record<string, string>> = {
  c: 'ctx-size',
  fa: 'flash-attn',
  fit: 'fit',
  hf: 'hf-repo',
  hfr: 'hf-repo',
  hff: 'hf-file',
  hfrd: 'hf-repo-draft',
  hffd: 'hf-file-draft',
  m: 'model',
  md: 'model-draft',
  ngl: 'n-gpu-layers',
  ngld: 'n-gpu-layers-draft',
  np: 'parallel',
  b: 'batch-size',
  ub: 'ubatch-size',
  t: 'threads',
  ctk: 'cache-type-k',
  ctv: 'cache-type-v',
};

/** The words of a command for a POSIX shell or PowerShell, which may go over several lines. */
function splitCommandLine(text: string): string[] {
  const line = text.replace(/[\\`][ \t]*\r?\n/g, ' ');
  const words = line.match(/(?:[^\s"']|"[^"]*"?|'[^']*'?)+/g) ?? [];
  return words.map((word) => word.replace(/"([^"]*)"?|'([^']*)'?/g, '$1$2'));
}

const isFlag = (word: string | undefined): word is string =>
  word !== undefined && /^-./.test(word) && Number.isNaN(Number(word));

/** The flags that a recipe's command gives to the llama.cpp server. One without a value has "true". */
export function parseServeCommand(command: string): CommandFlag[] {
  const words = splitCommandLine(command);
  const program = words.findIndex((word) => /(^|[/\\])llama-server(\.exe)?$/i.test(word));
  const waiting = program < 0 ? [] : words.slice(program + 1);
  const flags: CommandFlag[] = [];
  for (let word = waiting.shift(); word !== undefined; word = waiting.shift()) {
    if (!isFlag(word)) continue;
    const [, dashes, given = '', inline] = /^(--?)([^=]*)(?:=([\s\S]*))?$/.exec(word) ?? [];
    const value = inline ?? (waiting[0] === undefined || isFlag(waiting[0]) ? 'true' : waiting.shift());
    const name =
      dashes === '--' ? given.toLowerCase() : Object.hasOwn(LONG_NAMES, given) ? LONG_NAMES[given] : undefined;
    if (name !== undefined) flags.push([name, value ?? 'true']);
  }
  return flags;
}
