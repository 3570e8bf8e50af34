import type { GlContext } from './GlContext';
import type { CausticsModule, EffectsModule, GpuModule, LtcModule, PassesModule, PickerModule } from './passModules';

export interface BloomSettings {
  strength: number;
  radius: number;
  threshold: number;
}
export interface BloomModule extends GpuModule {
  /** `linear`: the picture holds linear light, not sRGB. */
  apply(
    picture: WebGLTexture,
    target: WebGLFramebuffer | null,
    width: number,
    height: number,
    settings: BloomSettings,
    look: { toneMapping: number; linear: boolean },
  ): void;
}

export interface GpuModules {
  passes: PassesModule;
  picker: PickerModule;
  bloom: BloomModule;
  effects: EffectsModule;
  ltc: LtcModule;
  caustics: CausticsModule;
}
export type GpuModuleName = keyof GpuModules;

/** Makes a module for a context. */
export type GpuModuleCode<Module> = (context: GlContext) => Module;
export interface GpuModuleEntry<Module> {
  /** What is missing while it is not there, in warnings. */
  feature: string;
  code: () => Promise<GpuModuleCode<Module>>;
}

/** What only some pictures need. It is fetched when the first of them wants it, and left out until it is there. */
export const gpuModules: { [Name in GpuModuleName]?: GpuModuleEntry<GpuModules[Name]> } = {
  passes: {
    feature: 'HDR environments, backgrounds, shadows and outlines',
    code: async () => {
      const { Passes } = await import('../../modules/passes');
      return (context) => new Passes(context);
    },
  },
  picker: {
    feature: 'GPU picking',
    code: async () => {
      const { Picker } = await import('../../modules/picker');
      return (context) => new Picker(context);
    },
  },
  bloom: {
    feature: 'bloom',
    code: async () => {
      const { Bloom } = await import('../../modules/bloom/Bloom');
      return (context) => new Bloom(context);
    },
  },
  effects: {
    feature: 'ambient occlusion, ground shadows and FXAA',
    code: async () => {
      const { Effects } = await import('../../modules/effects');
      return (context) => new Effects(context);
    },
  },
  ltc: {
    feature: 'rect-area lights',
    code: async () => {
      const { Ltc } = await import('../../modules/ltc');
      return (context) => new Ltc(context);
    },
  },
  caustics: {
    feature: 'caustics',
    code: async () => {
      const { Caustics } = await import('../../modules/caustics');
      return (context) => new Caustics(context);
    },
  },
};
