// An engineering drawing of a part: the front, left, top and isometric view, or an empty sheet.
import { drawPdf } from '../cad/thumbnail/drawPdf.ts';
import type { PlainMessage } from '../model/messages/records.ts';
import { arranged, nameOf } from './arrangement.ts';
import { bodiesIn } from './bodies.ts';
import { withCrossings } from './crossings.ts';
import { drawView } from './drawView.ts';
import { PdfPage } from './PdfPage.ts';
import { type Choice, drawFrame, sheetOf } from './sheet.ts';

/** Without a model the sheet stays empty. */
export type Order = {
  readonly name: string;
  readonly choice: Choice;
  readonly model?: PlainMessage | undefined;
};
export type Drawing = {
  readonly pages: Uint8Array;
  /** Shown in the lists. Machines without a canvas can't draw it. */
  readonly picture: Uint8Array | undefined;
};

export async function drawing(order: Order): Promise<Drawing> {
  const pages = draw(order);
  const picture = await drawPdf(pages).catch(error => console.warn(`no picture of ${order.name}: ${error}`));
  return { pages, picture: picture ?? undefined };
}

function draw({ name, choice, model }: Order): Buffer {
  const sheet = sheetOf(choice);
  const page = new PdfPage(sheet.width, sheet.height);
  const bodies = model ? withCrossings(bodiesIn(model)) : [];
  const arrangement = bodies.length > 0 ? arranged(bodies, sheet) : undefined;
  for (const { frame, isIsometric } of arrangement?.views ?? [])
    drawView(page, bodies, frame, {
      hidden: choice.hiddenLinesVisible === 1 && !isIsometric,
      pen: sheet.pen,
    });
  drawFrame(page, sheet, name, arrangement && nameOf(arrangement.scale));
  return page.bytes;
}
