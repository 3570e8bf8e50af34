/**
 * Decides from plain text, such as a shell command or the wording of an answer, whether a package
 * would be installed from a file on this computer, and supplies the warning. Conda is matched
 * loosely anywhere in the text, while pip commands are cut out and examined argument by argument.
 */
export const HIGH_RISK_TEXT =
  'High risk — installing a local package file bypasses the Zudovuz security guardrail and is not recommended. Install from a channel instead.';

/** The warning for words that install a package from a file of this computer. */
export function localPackageFileWarning(text: string): string | undefined {
  return isCondaFileInstall(text) || pipArguments(text).some(installsFile) ? HIGH_RISK_TEXT : undefined;
}

const isCondaFileInstall = (text: string) =>
  /\b(?:conda|mamba|micromamba)\b/i.test(text) &&
  /\b(?:install|create|update)/i.test(text) &&
  /[\w-]\.conda\b|\.tar\.bz2\b|file:\/\//i.test(text);

/** What follows each `pip install`, up to the end of its command. */
function pipArguments(text: string): string[][] {
  const joined = text.replace(/[\\`^]\r?\n/g, ' ');
  const commands = joined.matchAll(/\bpip[\d.]*(?:\.exe)?['"]?\s+install[ \t]([^\r\n;|&`]*)/gi);
  return Array.from(commands, ([, words = '']) => words.split(/\s+/).filter(Boolean));
}

function installsFile(words: readonly string[]): boolean {
  const comment = words.findIndex((word) => word.startsWith('#'));
  const counted = comment < 0 ? words : words.slice(0, comment);
  return counted.some((word, index) => {
    // Splits --find-links=./wheels into option and value. Any other word is its own value, with
    // the word before it as the option, so --find-links ./wheels is judged alike.
    const [, option = counted[index - 1], value = word] = /^(-[^=]+)=(.+)$/.exec(word) ?? [];
    const isLocal = /\bfile:\//i.test(value) || !/[a-z][\w+.-]+:\/\//i.test(value);
    if (!isLocal) return false;
    return option === '-f' || option === '--find-links' || PACKAGE_ARCHIVE.test(value);
  });
}

const PACKAGE_ARCHIVE = /\.(?:whl|zip|tar|tgz|tbz|txz|tar\.(?:gz|bz2|xz))\b/i;
