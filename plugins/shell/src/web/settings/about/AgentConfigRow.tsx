/*
 * Asks the server object where the user's configuration file is and shows the answer as a row with
 * a button that reveals it.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { serverObject } from '@vorn/plugin-core/contracts';
import { SkeletonText } from '@vorn/ui';
import { FilePath, FileRow } from './FileRow';
import { useAnswer } from './useAnswer';

/** The agent's configuration file, once somebody has written one. */
export function AgentConfigRow() {
  const server = useDomainObject(serverObject);
  const { value: file, error } = useAnswer(server, ({ methods }) => methods.userConfigFile());
  // An error goes first, since `file` is missing then too and would look like a pending answer.
  // Only an existing file passes its path on, which is what enables the row's button.
  const description = error ? (
    messageOf(error, 'The Vorn config could not be found.')
  ) : !file ? (
    <SkeletonText className="w-72 max-w-full animate-late" />
  ) : file.exists ? (
    <FilePath>{file.path}</FilePath>
  ) : (
    'No global config file has been created yet.'
  );
  return (
    <FileRow
      title="Vorn config"
      setting="vorn.shell/config"
      description={description}
      path={file?.exists ? file.path : undefined}
      failure="Could not show the Vorn config file"
    />
  );
}
