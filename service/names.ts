import { BadRequest } from './requestBody.ts';

/** In characters. The app's fields end there, too. */
const longest = 255;

export const nameOfFile = (file: string) => file.replace(/\.[^.]*$/, '').slice(0, longest);

/** For what people call things. Names in imported files are as they are. */
export function checkName(name = '', what = '名称'): void {
  if (!name.trim()) throw new BadRequest(`${what}不能为空`);
  if (name.length > longest) throw new BadRequest(`${what}不能超过${longest}个字符`);
}
