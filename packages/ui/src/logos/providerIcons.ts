// Each logo stays a file of its own, so that only those on the screen are ever read.
import ai2 from '@lobehub/icons-static-svg/icons/ai2.svg?no-inline';
import ai2Color from '@lobehub/icons-static-svg/icons/ai2-color.svg?no-inline';
import ai21 from '@lobehub/icons-static-svg/icons/ai21.svg?no-inline';
import ai302 from '@lobehub/icons-static-svg/icons/ai302.svg?no-inline';
import ai302Color from '@lobehub/icons-static-svg/icons/ai302-color.svg?no-inline';
import aihubmix from '@lobehub/icons-static-svg/icons/aihubmix.svg?no-inline';
import aihubmixColor from '@lobehub/icons-static-svg/icons/aihubmix-color.svg?no-inline';
import alibaba from '@lobehub/icons-static-svg/icons/alibaba.svg?no-inline';
import alibabaColor from '@lobehub/icons-static-svg/icons/alibaba-color.svg?no-inline';
import anthropic from '@lobehub/icons-static-svg/icons/anthropic.svg?no-inline';
import apertis from '@lobehub/icons-static-svg/icons/apertis.svg?no-inline';
import apertisColor from '@lobehub/icons-static-svg/icons/apertis-color.svg?no-inline';
import azure from '@lobehub/icons-static-svg/icons/azure.svg?no-inline';
import azureColor from '@lobehub/icons-static-svg/icons/azure-color.svg?no-inline';
import baai from '@lobehub/icons-static-svg/icons/baai.svg?no-inline';
import baseten from '@lobehub/icons-static-svg/icons/baseten.svg?no-inline';
import bedrock from '@lobehub/icons-static-svg/icons/bedrock.svg?no-inline';
import bedrockColor from '@lobehub/icons-static-svg/icons/bedrock-color.svg?no-inline';
import cerebras from '@lobehub/icons-static-svg/icons/cerebras.svg?no-inline';
import cerebrasColor from '@lobehub/icons-static-svg/icons/cerebras-color.svg?no-inline';
import chutes from '@lobehub/icons-static-svg/icons/chutes.svg?no-inline';
import claudeColor from '@lobehub/icons-static-svg/icons/claude-color.svg?no-inline';
import cloudflare from '@lobehub/icons-static-svg/icons/cloudflare.svg?no-inline';
import cloudflareColor from '@lobehub/icons-static-svg/icons/cloudflare-color.svg?no-inline';
import cohere from '@lobehub/icons-static-svg/icons/cohere.svg?no-inline';
import cohereColor from '@lobehub/icons-static-svg/icons/cohere-color.svg?no-inline';
import deepinfra from '@lobehub/icons-static-svg/icons/deepinfra.svg?no-inline';
import deepinfraColor from '@lobehub/icons-static-svg/icons/deepinfra-color.svg?no-inline';
import deepseek from '@lobehub/icons-static-svg/icons/deepseek.svg?no-inline';
import deepseekColor from '@lobehub/icons-static-svg/icons/deepseek-color.svg?no-inline';
import digitalocean from '@lobehub/icons-static-svg/icons/digitalocean.svg?no-inline';
import dolphin from '@lobehub/icons-static-svg/icons/dolphin.svg?no-inline';
import fireworks from '@lobehub/icons-static-svg/icons/fireworks.svg?no-inline';
import friendli from '@lobehub/icons-static-svg/icons/friendli.svg?no-inline';
import gemini from '@lobehub/icons-static-svg/icons/gemini.svg?no-inline';
import geminiColor from '@lobehub/icons-static-svg/icons/gemini-color.svg?no-inline';
import github from '@lobehub/icons-static-svg/icons/github.svg?no-inline';
import githubcopilot from '@lobehub/icons-static-svg/icons/githubcopilot.svg?no-inline';
import google from '@lobehub/icons-static-svg/icons/google.svg?no-inline';
import googleColor from '@lobehub/icons-static-svg/icons/google-color.svg?no-inline';
import groq from '@lobehub/icons-static-svg/icons/groq.svg?no-inline';
import huggingface from '@lobehub/icons-static-svg/icons/huggingface.svg?no-inline';
import huggingfaceColor from '@lobehub/icons-static-svg/icons/huggingface-color.svg?no-inline';
import hyperbolic from '@lobehub/icons-static-svg/icons/hyperbolic.svg?no-inline';
import hyperbolicColor from '@lobehub/icons-static-svg/icons/hyperbolic-color.svg?no-inline';
import ibm from '@lobehub/icons-static-svg/icons/ibm.svg?no-inline';
import inception from '@lobehub/icons-static-svg/icons/inception.svg?no-inline';
import kimi from '@lobehub/icons-static-svg/icons/kimi.svg?no-inline';
import kimiColor from '@lobehub/icons-static-svg/icons/kimi-color.svg?no-inline';
import lambda from '@lobehub/icons-static-svg/icons/lambda.svg?no-inline';
import lmstudio from '@lobehub/icons-static-svg/icons/lmstudio.svg?no-inline';
import meta from '@lobehub/icons-static-svg/icons/meta.svg?no-inline';
import metaColor from '@lobehub/icons-static-svg/icons/meta-color.svg?no-inline';
import microsoft from '@lobehub/icons-static-svg/icons/microsoft.svg?no-inline';
import microsoftColor from '@lobehub/icons-static-svg/icons/microsoft-color.svg?no-inline';
import minimax from '@lobehub/icons-static-svg/icons/minimax.svg?no-inline';
import minimaxColor from '@lobehub/icons-static-svg/icons/minimax-color.svg?no-inline';
import mistral from '@lobehub/icons-static-svg/icons/mistral.svg?no-inline';
import mistralColor from '@lobehub/icons-static-svg/icons/mistral-color.svg?no-inline';
import modelscope from '@lobehub/icons-static-svg/icons/modelscope.svg?no-inline';
import modelscopeColor from '@lobehub/icons-static-svg/icons/modelscope-color.svg?no-inline';
import moonshot from '@lobehub/icons-static-svg/icons/moonshot.svg?no-inline';
import morph from '@lobehub/icons-static-svg/icons/morph.svg?no-inline';
import nebius from '@lobehub/icons-static-svg/icons/nebius.svg?no-inline';
import novita from '@lobehub/icons-static-svg/icons/novita.svg?no-inline';
import nvidia from '@lobehub/icons-static-svg/icons/nvidia.svg?no-inline';
import nvidiaColor from '@lobehub/icons-static-svg/icons/nvidia-color.svg?no-inline';
import ollama from '@lobehub/icons-static-svg/icons/ollama.svg?no-inline';
import openai from '@lobehub/icons-static-svg/icons/openai.svg?no-inline';
import openrouter from '@lobehub/icons-static-svg/icons/openrouter.svg?no-inline';
import perplexity from '@lobehub/icons-static-svg/icons/perplexity.svg?no-inline';
import perplexityColor from '@lobehub/icons-static-svg/icons/perplexity-color.svg?no-inline';
import poe from '@lobehub/icons-static-svg/icons/poe.svg?no-inline';
import poeColor from '@lobehub/icons-static-svg/icons/poe-color.svg?no-inline';
import qwen from '@lobehub/icons-static-svg/icons/qwen.svg?no-inline';
import replicate from '@lobehub/icons-static-svg/icons/replicate.svg?no-inline';
import sambanova from '@lobehub/icons-static-svg/icons/sambanova.svg?no-inline';
import sambanovaColor from '@lobehub/icons-static-svg/icons/sambanova-color.svg?no-inline';
import siliconflow from '@lobehub/icons-static-svg/icons/siliconcloud.svg?no-inline';
import siliconflowColor from '@lobehub/icons-static-svg/icons/siliconcloud-color.svg?no-inline';
import snowflake from '@lobehub/icons-static-svg/icons/snowflake.svg?no-inline';
import snowflakeColor from '@lobehub/icons-static-svg/icons/snowflake-color.svg?no-inline';
import stability from '@lobehub/icons-static-svg/icons/stability.svg?no-inline';
import stabilityColor from '@lobehub/icons-static-svg/icons/stability-color.svg?no-inline';
import together from '@lobehub/icons-static-svg/icons/together.svg?no-inline';
import togetherColor from '@lobehub/icons-static-svg/icons/together-color.svg?no-inline';
import upstage from '@lobehub/icons-static-svg/icons/upstage.svg?no-inline';
import upstageColor from '@lobehub/icons-static-svg/icons/upstage-color.svg?no-inline';
import v0 from '@lobehub/icons-static-svg/icons/v0.svg?no-inline';
import venice from '@lobehub/icons-static-svg/icons/venice.svg?no-inline';
import veniceColor from '@lobehub/icons-static-svg/icons/venice-color.svg?no-inline';
import vercel from '@lobehub/icons-static-svg/icons/vercel.svg?no-inline';
import vertexai from '@lobehub/icons-static-svg/icons/vertexai.svg?no-inline';
import vertexaiColor from '@lobehub/icons-static-svg/icons/vertexai-color.svg?no-inline';
import workersai from '@lobehub/icons-static-svg/icons/workersai.svg?no-inline';
import workersaiColor from '@lobehub/icons-static-svg/icons/workersai-color.svg?no-inline';
import xai from '@lobehub/icons-static-svg/icons/xai.svg?no-inline';
import xiaomimimo from '@lobehub/icons-static-svg/icons/xiaomimimo.svg?no-inline';
import zai from '@lobehub/icons-static-svg/icons/zai.svg?no-inline';
import zenmux from '@lobehub/icons-static-svg/icons/zenmux.svg?no-inline';
import zhipu from '@lobehub/icons-static-svg/icons/zhipu.svg?no-inline';
import zhipuColor from '@lobehub/icons-static-svg/icons/zhipu-color.svg?no-inline';

/**
 * Both fields are image addresses that `imageStyle` puts into a CSS `url()`. `mono` is required
 * because it serves twice: for the `mono` variant, and for the `color` variant of an entry without
 * `color`. As a mask its colours are lost and only its shape counts. An address need not end with
 * the file name: the two of "nvidia" carry a fragment that selects a part of the drawing. Entries
 * are found by the result of `providerIconId`, so a key has to be in lower case and has to be the
 * target of an alias, not the alias itself.
 */
interface ProviderIcon {
  /** One colour: drawn in the colour of the text around it. */
  mono: string;
  /** None where it could hardly be seen in light or in dark. */
  color?: string;
}

/** This drawing stands off-centre in its box. */
const nvidiaView = '#svgView(viewBox(2,1,22,22))';

/** The addresses of the published logos, by icon id. */
export const providerIcons: Readonly<Record<string, ProviderIcon>> = {
  ai2: { mono: ai2, color: ai2Color },
  ai21: { mono: ai21 },
  ai302: { mono: ai302, color: ai302Color },
  aihubmix: { mono: aihubmix, color: aihubmixColor },
  alibaba: { mono: alibaba, color: alibabaColor },
  anthropic: { mono: anthropic, color: claudeColor },
  apertis: { mono: apertis, color: apertisColor },
  azure: { mono: azure, color: azureColor },
  baai: { mono: baai },
  baseten: { mono: baseten },
  bedrock: { mono: bedrock, color: bedrockColor },
  cerebras: { mono: cerebras, color: cerebrasColor },
  chutes: { mono: chutes },
  cloudflare: { mono: cloudflare, color: cloudflareColor },
  cohere: { mono: cohere, color: cohereColor },
  deepinfra: { mono: deepinfra, color: deepinfraColor },
  deepseek: { mono: deepseek, color: deepseekColor },
  digitalocean: { mono: digitalocean },
  dolphin: { mono: dolphin },
  fireworks: { mono: fireworks },
  friendli: { mono: friendli },
  gemini: { mono: gemini, color: geminiColor },
  github: { mono: github },
  githubcopilot: { mono: githubcopilot },
  google: { mono: google, color: googleColor },
  groq: { mono: groq },
  huggingface: { mono: huggingface, color: huggingfaceColor },
  hyperbolic: { mono: hyperbolic, color: hyperbolicColor },
  ibm: { mono: ibm },
  inception: { mono: inception },
  kimi: { mono: kimi, color: kimiColor },
  lambda: { mono: lambda },
  lmstudio: { mono: lmstudio },
  meta: { mono: meta, color: metaColor },
  microsoft: { mono: microsoft, color: microsoftColor },
  minimax: { mono: minimax, color: minimaxColor },
  mistral: { mono: mistral, color: mistralColor },
  modelscope: { mono: modelscope, color: modelscopeColor },
  moonshot: { mono: moonshot },
  morph: { mono: morph },
  nebius: { mono: nebius },
  novita: { mono: novita },
  nvidia: { mono: nvidia + nvidiaView, color: nvidiaColor + nvidiaView },
  ollama: { mono: ollama },
  openai: { mono: openai },
  openrouter: { mono: openrouter },
  perplexity: { mono: perplexity, color: perplexityColor },
  poe: { mono: poe, color: poeColor },
  qwen: { mono: qwen },
  replicate: { mono: replicate },
  sambanova: { mono: sambanova, color: sambanovaColor },
  siliconflow: { mono: siliconflow, color: siliconflowColor },
  snowflake: { mono: snowflake, color: snowflakeColor },
  stability: { mono: stability, color: stabilityColor },
  together: { mono: together, color: togetherColor },
  upstage: { mono: upstage, color: upstageColor },
  v0: { mono: v0 },
  venice: { mono: venice, color: veniceColor },
  vercel: { mono: vercel },
  vertexai: { mono: vertexai, color: vertexaiColor },
  workersai: { mono: workersai, color: workersaiColor },
  xai: { mono: xai },
  xiaomimimo: { mono: xiaomimimo },
  zai: { mono: zai },
  zenmux: { mono: zenmux },
  zhipu: { mono: zhipu, color: zhipuColor },
};
