import { useLive } from '../../../common/LiveState.ts';
import { showActions } from '../../../common/widgets/actionSheet.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { RenderMode } from '../../scene/enums.ts';
import { modelLook } from '../../scene/modelLook.ts';
import { showRenderMode } from '../../scene/showRenderMode.ts';
import { QuickButton } from './QuickButton.tsx';

const modes = [
  { name: '边线', mode: RenderMode.NotShaded, img: 'icons-new/side-line.png' },
  { name: '着色', mode: RenderMode.Shaded, img: 'icons-new/render-color.png' },
  { name: '着色无边线', mode: RenderMode.ShadedWithoutEdges, img: 'icons-new/render-color-noline.png' },
  { name: '半透明', mode: RenderMode.Translucent, img: 'icons-new/translucent-new.png' },
  {
    name: '着色带隐藏边',
    mode: RenderMode.ShadedWithHiddenEdges,
    img: 'icons-new/render-color-hideline.png',
  },
  { name: '消除隐藏边', mode: RenderMode.NoHiddenLines, img: 'icons-new/remove-hideline.png' },
] as const;

const chooseMode = (shown: RenderMode) =>
  showActions(
    modes.map(({ mode, ...row }) => ({
      ...row,
      chosen: mode === shown,
      handle: () => showRenderMode(mode),
    })),
  );

export function RenderModeButton() {
  const { renderMode } = useLive(modelLook);
  const { isShown } = useLive(clippingManager);
  const icon = modes.find(({ mode }) => mode === renderMode)?.img ?? '';
  return !isShown && <QuickButton name="显示方式" icon={icon} onPress={() => chooseMode(renderMode)} />;
}
