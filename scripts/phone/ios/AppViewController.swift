
import AuthenticationServices
import WebKit

let weChatAnswer = Notification.Name("capacitorContinueUserActivity")

class AppViewController: CAPBridgeViewController {
    override open func capacitorDidLoad() {
        bridge?.registerPluginInstance(PhoneModule())
    }
}

/// The other side of src/platform/phoneModule.ts.
@objc(PhoneModule)
class PhoneModule: CAPPlugin, CAPBridgedPlugin {
    let identifier = "PhoneModule"
    let jsName = "PhoneModule"
    let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "leave", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "shareSession", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "forgetPages", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "askApple", returnType: CAPPluginReturnPromise)
    ]
    private var appleCall: CAPPluginCall?

    @objc func leave(_ call: CAPPluginCall) {
        exit(0)
    }

    /// The phone's own HTTP keeps its cookies apart from the web view, whose socket would be refused without them.
    @objc func shareSession(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            let jar = WKWebsiteDataStore.default().httpCookieStore
            let copied = DispatchGroup()
            for cookie in HTTPCookieStorage.shared.cookies ?? [] {
                // The page has an address of its own, so a cookie for the service's own pages alone would stay out.
                var properties = cookie.properties ?? [:]
                properties[.sameSitePolicy] = nil
                copied.enter()
                jar.setCookie(HTTPCookie(properties: properties) ?? cookie) { copied.leave() }
            }
            copied.notify(queue: .main) { call.resolve() }
        }
    }

    /// The app's own page shares the store with all others, and keeps what it has stored.
    @objc func forgetPages(_ call: CAPPluginCall) {
        URLCache.shared.removeAllCachedResponses()
        DispatchQueue.main.async {
            let store = WKWebsiteDataStore.default()
            let caches: Set<String> = [WKWebsiteDataTypeDiskCache, WKWebsiteDataTypeMemoryCache, WKWebsiteDataTypeFetchCache]
            let everything = WKWebsiteDataStore.allWebsiteDataTypes()
            store.removeData(ofTypes: caches, modifiedSince: .distantPast) {
                store.fetchDataRecords(ofTypes: everything) { records in
                    let others = records.filter { $0.displayName != "localhost" }
                    store.removeData(ofTypes: everything, for: others) { call.resolve() }
                }
            }
        }
    }

    @objc func askApple(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            self.appleCall = call
            let request = ASAuthorizationAppleIDProvider().createRequest()
            let controller = ASAuthorizationController(authorizationRequests: [request])
            controller.delegate = self
            controller.presentationContextProvider = self
            controller.performRequests()
        }
    }
}

extension PhoneModule: ASAuthorizationControllerDelegate, ASAuthorizationControllerPresentationContextProviding {
    func presentationAnchor(for controller: ASAuthorizationController) -> ASPresentationAnchor {
        bridge?.viewController?.view.window ?? ASPresentationAnchor()
    }

    func authorizationController(
        controller: ASAuthorizationController, didCompleteWithAuthorization authorization: ASAuthorization
    ) {
        let account = authorization.credential as? ASAuthorizationAppleIDCredential
        appleCall?.resolve(account.map { ["user": $0.user] } ?? [:])
    }

    func authorizationController(controller: ASAuthorizationController, didCompleteWithError error: Error) {
        if (error as? ASAuthorizationError)?.code == .canceled {
            appleCall?.resolve()
        } else {
            appleCall?.reject(error.localizedDescription)
        }
    }
}
