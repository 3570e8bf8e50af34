import { useCheckedCommands } from '../queries/marketplaceQueries';

export interface MissingCommand {
  command: string;
  /** What would install it here. */
  installCommands: string[];
}

/** The command with what installs it, once it is known to be missing. */
export function useMissingCommand(command: string | undefined): MissingCommand | undefined {
  const { data } = useCheckedCommands(command === undefined ? [] : [command]);
  return data?.missing.find((missing) => missing.command === command);
}
