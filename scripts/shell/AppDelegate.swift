import Capacitor
import UIKit
import WebKit

@UIApplicationMain
class AppDelegate: UIResponder, UIApplicationDelegate {

    var window: UIWindow?
    private var cover: UIView?

    func application(
        _ application: UIApplication,
        didFinishLaunchingWithOptions launchOptions: [UIApplication.LaunchOptionsKey: Any]?
    ) -> Bool {
        do {
            try keepOutOfBackups()
        } catch {
            NSLog("The storage stays in backups: %@", error.localizedDescription)
        }
        return true
    }

    /// Excludes the web view's storage from backups, since it contains patients' data.
    private func keepOutOfBackups() throws {
        let library = try FileManager.default.url(
            for: .libraryDirectory, in: .userDomainMask, appropriateFor: nil, create: true)
        var folder = library.appendingPathComponent("WebKit", isDirectory: true)
        try FileManager.default.createDirectory(at: folder, withIntermediateDirectories: true)
        var values = URLResourceValues()
        values.isExcludedFromBackup = true
        try folder.setResourceValues(values)
    }

    /// Covers the window. Right after this, iOS takes the picture for the list of running apps.
    func applicationDidEnterBackground(_ application: UIApplication) {
        guard let window = window, cover == nil else { return }
        let cover = UIView(frame: window.bounds)
        cover.backgroundColor = .white
        window.addSubview(cover)
        self.cover = cover
    }

    func applicationWillEnterForeground(_ application: UIApplication) {
        cover?.removeFromSuperview()
        cover = nil
    }

    func application(
        _ app: UIApplication, open url: URL, options: [UIApplication.OpenURLOptionsKey: Any] = [:]
    ) -> Bool {
        return ApplicationDelegateProxy.shared.application(app, open: url, options: options)
    }

    func application(
        _ application: UIApplication, continue userActivity: NSUserActivity,
        restorationHandler: @escaping ([UIUserActivityRestoring]?) -> Void
    ) -> Bool {
        return ApplicationDelegateProxy.shared.application(
            application, continue: userActivity, restorationHandler: restorationHandler)
    }
}

class MainViewController: CAPBridgeViewController {

    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(PhonePlugin())
        guard let webView = webView, let bridgeEnd = webView.navigationDelegate as? WKScriptMessageHandler else {
            fatalError("The bridge cannot be confined to the app's own page")
        }
        let controller = webView.configuration.userContentController
        controller.removeScriptMessageHandler(forName: "bridge")
        controller.add(MainFrameMessages(to: bridgeEnd), name: "bridge")
    }
}

/// Ignores messages to the bridge from iframes. A page in an iframe could otherwise ask for the token.
class MainFrameMessages: NSObject, WKScriptMessageHandler {

    private weak var bridgeEnd: WKScriptMessageHandler?

    init(to bridgeEnd: WKScriptMessageHandler) {
        self.bridgeEnd = bridgeEnd
    }

    func userContentController(_ controller: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame else { return }
        bridgeEnd?.userContentController(controller, didReceive: message)
    }
}

/// What the app needs of an iPhone beyond Capacitor's own plug-ins.
@objc(PhonePlugin)
class PhonePlugin: CAPInstancePlugin, CAPBridgedPlugin {

    let identifier = "PhonePlugin"
    let jsName = "Phone"
    let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "clearCache", returnType: CAPPluginReturnPromise)
    ]

    @objc func clearCache(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            let caches: Set<String> = [WKWebsiteDataTypeDiskCache, WKWebsiteDataTypeMemoryCache]
            WKWebsiteDataStore.default().removeData(ofTypes: caches, modifiedSince: .distantPast) {
                call.resolve()
            }
        }
    }
}
