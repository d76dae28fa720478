/** For tests: an encrypted PDF of one empty page. Without a password anybody can read it, but not change it. */
export const encryptedPdf = (hasPassword: boolean): Buffer<ArrayBuffer> =>
  Buffer.from(`%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Count 1/Kids[3 0 R]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 210 297]>>endobj
4 0 obj<</Filter/Standard/V 1/R 2/P -64
/O<9292059bdfb7f4873fa0f4aefbe2503c82cbb18702f09889c0996dfea11803c2>
/U<${hasPassword ? '00' : '1c'}0ef0be6585ac8716345540ab72c696a7be3766ff262c4e631eb8d214dc4366>>>endobj
trailer<</Root 1 0 R/Encrypt 4 0 R/ID[<0e5b36665bb8b6d4fd186ccb8fffdf3e><0e5b36665bb8b6d4fd186ccb8fffdf3e>]>>`);
