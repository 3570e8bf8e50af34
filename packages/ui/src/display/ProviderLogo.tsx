/*
 * Shows the logo of a provider by its id. The id is normalised, led through `ALIASES` and looked
 * up in `LOGOS`; what is found is drawn as an image in its own colours or as a shape in the colour
 * of the text. An unknown provider gets the caller's `fallback`, or else its initials.
 */
import anthropic from '@lobehub/icons-static-svg/icons/anthropic.svg?url';
import azure from '@lobehub/icons-static-svg/icons/azure-color.svg?url';
import bedrock from '@lobehub/icons-static-svg/icons/bedrock-color.svg?url';
import claude from '@lobehub/icons-static-svg/icons/claude-color.svg?url';
import deepseek from '@lobehub/icons-static-svg/icons/deepseek-color.svg?url';
import gemini from '@lobehub/icons-static-svg/icons/gemini-color.svg?url';
import githubCopilot from '@lobehub/icons-static-svg/icons/githubcopilot.svg?url';
import groq from '@lobehub/icons-static-svg/icons/groq.svg?url';
import mistral from '@lobehub/icons-static-svg/icons/mistral-color.svg?url';
import ollama from '@lobehub/icons-static-svg/icons/ollama.svg?url';
import openai from '@lobehub/icons-static-svg/icons/openai.svg?url';
import openrouter from '@lobehub/icons-static-svg/icons/openrouter.svg?url';
import xai from '@lobehub/icons-static-svg/icons/xai.svg?url';
import type { ReactNode } from 'react';
import { VornMark } from './VornMark';

interface Logo {
  url: string;
  /** Another drawing for places with colour. Without one the logo takes the colour of the text. */
  color?: string;
}

/**
 * The keys have to be lower case, as the id is before the lookup. One drawing can serve as `url`
 * and as `color`, because a mask uses its shape and ignores its colours.
 */
const LOGOS: Readonly<Record<string, Logo>> = {
  anthropic: { url: anthropic, color: claude },
  openai: { url: openai },
  gemini: { url: gemini, color: gemini },
  xai: { url: xai },
  mistral: { url: mistral, color: mistral },
  deepseek: { url: deepseek, color: deepseek },
  openrouter: { url: openrouter },
  ollama: { url: ollama },
  groq: { url: groq },
  azure: { url: azure, color: azure },
  'amazon-bedrock': { url: bedrock, color: bedrock },
  'github-copilot': { url: githubCopilot },
};

/**
 * Leads straight to a key of `LOGOS`; the result is not looked up here a second time.
 */
const ALIASES: Readonly<Record<string, string>> = {
  google: 'gemini',
  'google-vertex': 'gemini',
  claude: 'anthropic',
  grok: 'xai',
  mistralai: 'mistral',
};

/** Two letters for a provider without a logo. */
function initialsOf(label: string): string {
  // `Amazon Bedrock` gives `AB` and `groq` gives `GR`; a third word is ignored. A blank label
  // splits into one empty string, which the default does not replace, so the `?` comes from the
  // `||` below.
  const [first = '?', second] = label.trim().split(/\s+/);
  return ((second ? first.charAt(0) + second.charAt(0) : first.slice(0, 2)) || '?').toUpperCase();
}

interface ProviderLogoProps {
  provider: string;
  variant?: 'mono' | 'color';
  /** In pixels. */
  size?: number;
  /** The accessible name; without one the logo stands beside words that say it. */
  title?: string;
  fallback?: ReactNode;
  fallbackLabel?: string;
}

export function ProviderLogo({
  provider,
  variant = 'mono',
  size = 20,
  title,
  fallback,
  fallbackLabel = provider,
}: ProviderLogoProps) {
  const id = provider.trim().toLowerCase();
  const name = ALIASES[id] ?? id;
  // Asks for own keys, so that an inherited member such as `toString` is not taken for a logo.
  const logo = Object.hasOwn(LOGOS, name) ? LOGOS[name] : undefined;
  const label = title === undefined ? { 'aria-hidden': true } : { role: 'img', 'aria-label': title };
  const style = { width: size, height: size };
  if (name === 'vorn') return <VornMark {...label} style={style} className="flex-none" />;
  // A logo without a `color` goes on to the mask below, even where colour was asked for.
  if (logo && variant === 'color' && logo.color) {
    // The image needs no `label`: an empty `alt` already hides it from screen readers.
    return <img src={logo.color} alt={title ?? ''} style={style} className="flex-none" />;
  }
  if (logo) {
    // An SVG in an `img` cannot take the colour of the text around it. As a mask it cuts its shape
    // out of a box filled with that colour.
    const mask = `url("${logo.url}") center / contain no-repeat`;
    return <span {...label} style={{ ...style, mask }} className="inline-block flex-none bg-current" />;
  }
  // `??` lets null count as no fallback too. The letters grow with the box: 9 px for a size of 20.
  return (
    fallback ?? (
      <span
        {...label}
        style={{ ...style, fontSize: size * 0.45 }}
        className="inline-grid flex-none place-items-center rounded-xs bg-state-selected font-medium text-muted-foreground"
      >
        {initialsOf(fallbackLabel)}
      </span>
    )
  );
}
