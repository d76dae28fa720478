// Every route by its name, with the parameters that it is opened with.
export type Routes = {
  StartUp: undefined;
  Login: undefined;
  BindAccount: undefined;
  BindAccountLogin: { type: ThirdParty };
  Register: { type?: ThirdParty } | undefined;
  CloseAccount: undefined;
  VerifyClose: { type: number; third?: ThirdParty };
  ToWeb: { url: string };
  UserAgreement: undefined;
  PrivacyAgreement: undefined;
  ForgetPassword: undefined;
  About: undefined;
  Scan: undefined;
  WebLoginTip: { token: string };
  SetUp: undefined;
  SetName: undefined;
  SetPhone: { token?: string } | undefined;
  VerificationBindPhone: undefined;
  Home: undefined;
  FolderList: { folderItem: { id: string | number; folderName: string }; parentRoute: string };
  DocumentList: { projectName: string; parentRoute: string };
  Workspace: { projectName: string; documentId: string; documentName: string; type: string };
};

export type RouteName = keyof Routes;

/** An account of another service that signs in here: 1 is WeChat, 2 is Apple. */
export type ThirdParty = 1 | 2;
