import { $createDirectiveNodeWithFormatter, $isDirectiveNode, DirectiveNode } from '@assistant-ui/react-lexical';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import {
  $createTextNode,
  $getNodeByKey,
  $getRoot,
  $isElementNode,
  $isTextNode,
  type LexicalNode,
  mergeRegister,
  RootNode,
} from 'lexical';
import { useEffect } from 'react';
import { resolveSlashCommand } from '../commands/commandList';
import { useComposerDirectives } from '../triggers/ComposerDirectives';

const isBlank = (node: LexicalNode): boolean => node.getTextContent().trim() === '';

/** What the words begin with. */
function $firstWritten(): LexicalNode | undefined {
  for (let line = $getRoot().getFirstChild(); line; line = line.getNextSibling()) {
    if (!$isElementNode(line)) continue;
    for (let node = line.getFirstChild(); node; node = node.getNextSibling()) if (!isBlank(node)) return node;
  }
  return undefined;
}

/** What comes right after the node: nothing at the very end, where somebody may still write on. */
function $textAfter(node: LexicalNode): string {
  const isLastLine = node.getTopLevelElement()?.getNextSibling() === null;
  return node.getNextSibling()?.getTextContent() ?? (isLastLine ? '' : '\n');
}

const TYPED_COMMAND = /^(\s*)(\/([A-Za-z][\w:-]*))(?=\s)/;

/** What looks like a command is one: its chip stands where it is obeyed, and nowhere else. */
export function CommandPlugin() {
  const [editor] = useLexicalComposerContext();
  const { commands, isServerPending, formatter } = useComposerDirectives();
  useEffect(() => {
    const chips = new Set<string>();
    const noteChip = (node: DirectiveNode) => {
      if (!node.getDirectiveItem().type.startsWith('m_')) chips.add(node.getKey());
    };
    const showCommand = () => {
      if (editor.isComposing()) return;
      const first = $firstWritten();
      for (const key of chips) {
        const chip = $getNodeByKey(key);
        if (!$isDirectiveNode(chip) || !chip.isAttached()) continue;
        // It may have been removed. While the list is asked for nobody knows.
        const isKnown = isServerPending || resolveSlashCommand(chip.getDirectiveItem().id, commands) !== undefined;
        const isObeyed = isKnown && chip.is(first) && /^(\s|$)/.test($textAfter(chip));
        if (!isObeyed) chip.replace($createTextNode(chip.getTextContent()));
      }
      if (!$isTextNode(first) || !first.isAttached()) return;
      const [, blank = '', written = '', name = ''] =
        TYPED_COMMAND.exec(first.getTextContent() + $textAfter(first)) ?? [];
      const command = name === '' ? undefined : resolveSlashCommand(name, commands);
      if (!command) return;
      const end = blank.length + written.length;
      const parts = first.splitText(...(blank === '' ? [end] : [blank.length, end]));
      const item = { id: name, type: command.category, label: name };
      parts[blank === '' ? 0 : 1]?.replace($createDirectiveNodeWithFormatter(item, formatter));
    };
    return mergeRegister(
      // Those that are there already are told of, too.
      editor.registerNodeTransform(DirectiveNode, noteChip),
      editor.registerNodeTransform(RootNode, showCommand),
    );
  }, [editor, commands, isServerPending, formatter]);
  return null;
}
