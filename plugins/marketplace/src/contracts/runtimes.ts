import {
  DOCKER_DOWNLOAD_URL,
  NODE_DOWNLOAD_URL,
  PYTHON_DOWNLOAD_URL,
  UV_INSTALLATION_URL,
  UV_INSTALLER_URL,
} from '@vorn/plugin-core/contracts';

interface InstallCommand {
  /** Shown to the user, who runs it; the app never does. */
  commandLine: string;
  /** A tool without which the command line is of no use. */
  requires?: string;
}

interface Runtime {
  /** The launch commands that come with it. */
  commands: readonly string[];
  name: string;
  installUrl: string;
  /** By `process.platform`. */
  install: Partial<Record<string, InstallCommand>>;
}

const uvShellInstaller = { commandLine: `curl -LsSf ${UV_INSTALLER_URL}.sh | sh` };

/** What the launch command of an MCP server may need. */
export const MARKETPLACE_RUNTIMES: readonly Runtime[] = [
  {
    commands: ['node', 'npm', 'npx'],
    name: 'Node.js',
    installUrl: NODE_DOWNLOAD_URL,
    install: {
      darwin: { commandLine: 'brew install node', requires: 'brew' },
      win32: { commandLine: 'winget install OpenJS.NodeJS.LTS', requires: 'winget' },
    },
  },
  {
    commands: ['uv', 'uvx'],
    name: 'uv',
    installUrl: UV_INSTALLATION_URL,
    install: {
      darwin: uvShellInstaller,
      linux: uvShellInstaller,
      win32: { commandLine: `powershell -ExecutionPolicy ByPass -c "irm ${UV_INSTALLER_URL}.ps1 | iex"` },
    },
  },
  { commands: ['docker'], name: 'Docker', installUrl: DOCKER_DOWNLOAD_URL, install: {} },
  { commands: ['python', 'python3'], name: 'Python', installUrl: PYTHON_DOWNLOAD_URL, install: {} },
];

const runtimeOf = (command: string) => MARKETPLACE_RUNTIMES.find(({ commands }) => commands.includes(command));

/** The command lines that would install what a launch command needs, as far as this computer can run them. */
export function installCommands(command: string, platform: string, isPresent: (tool: string) => boolean): string[] {
  const install = runtimeOf(command)?.install[platform];
  if (!install || (install.requires !== undefined && !isPresent(install.requires))) return [];
  return [install.commandLine];
}

/** What to install for a launch command, and where to find it. */
export function runtimeInstallHint(command: string): { name: string; installUrl: string } | undefined {
  const runtime = runtimeOf(command);
  return runtime && { name: runtime.name, installUrl: runtime.installUrl };
}
