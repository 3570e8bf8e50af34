/*
 * Builds a destructive Notice from a command already known to be missing: advice in the
 * description, then the install commands, then the action buttons. It makes no check of its own
 * and relies on the caller to pass a finding.
 */
import { Notice } from '../Notice';
import { InstallCommandList } from './CopyCommandRow';
import { installAdvice } from './launchCommands';
import { MissingCommandActions } from './MissingCommandActions';
import type { MissingCommand } from './useMissingCommand';

interface MissingCommandNoticeProps {
  /**
   * Its installCommands may be empty, which leaves out only the list.
   */
  missing: MissingCommand;
  onFixInChat: () => void;
}

/** Tells before an install that the server would not start. */
export const MissingCommandNotice = ({ missing, onFixInChat }: MissingCommandNoticeProps) => (
  <Notice
    tone="destructive"
    title="This MCP server won't start yet"
    description={`${missing.command} was not found. ${installAdvice(missing.command)}`}
    data-qa-id="marketplace-missing-command"
  >
    <InstallCommandList commands={missing.installCommands} />
    <div className="flex flex-wrap gap-2">
      <MissingCommandActions command={missing.command} onFixInChat={onFixInChat} />
    </div>
  </Notice>
);
