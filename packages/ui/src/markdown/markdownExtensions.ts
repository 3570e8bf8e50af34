import type { Options } from 'react-markdown';
import type { MarkdownComponents } from './markdownComponents';

export type RemarkPlugins = NonNullable<Options['remarkPlugins']>;

/** How another part of the window changes what markdown becomes. */
export interface MarkdownExtension {
  /** Answers the elements to use from here on. A replacement delegates to the one it replaced. */
  decorateComponents?: ((components: MarkdownComponents) => MarkdownComponents | undefined) | undefined;
  remarkPlugins?: RemarkPlugins | undefined;
  /** The plugins answer new nodes where they change something, so that parts of a text can be kept and shown again. */
  keepsTree?: boolean;
}

/** The first extension sees each element first, and its plugins run first. */
export function applyMarkdownExtensions(
  components: MarkdownComponents,
  extensions: readonly MarkdownExtension[],
): { components: MarkdownComponents; remarkPlugins: RemarkPlugins } {
  return {
    components: extensions.reduceRight(
      (decorated, extension) => extension.decorateComponents?.(decorated) ?? decorated,
      components,
    ),
    remarkPlugins: extensions.flatMap((extension) => extension.remarkPlugins ?? []),
  };
}
